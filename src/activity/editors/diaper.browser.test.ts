/*
 * Drives the diaper editor in real browsers against a real back end. Small helpers open the sheet,
 * press its controls and answer its questions, and recordz reads what was stored. The tests share
 * one app and its two phones, so each must leave no sheet open and no record behind for the next.
 * They cover saving and merging, drafts and discarding, and the counting of clicks.
 */
import { mkdirSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TrackDbObj } from '~/commons/types'
import { keptText } from '../../../test/kept'
import { openCaregivers, phoneOf, profile } from './testing/openCaregivers'

// the diaper editor in the whole app, on two caregivers' phones
let app: Awaited<ReturnType<typeof openCaregivers>>
let anna: Page
let ben: Page
beforeAll(async () => {
  app = await openCaregivers()
  ;({ anna, ben } = app)
})
// If the start failed there is no app, and the optional call keeps a second error from covering
// the first.
afterAll(() => app?.close())

const open = async (page: Page, trackKey?: string) => {
  await phoneOf(page).call('open', '/activity/diaper', { ...profile, trackKey })
  // The call can return before the sheet is drawn, so every test continues from a visible one.
  await sheet(page).waitFor()
}
const sheet = (page: Page) => page.getByRole('dialog', { name: 'Diaper' })
const press = (page: Page, name: string) => sheet(page).getByRole('button', { name, exact: true }).click()
const toggle = (page: Page, name: string) => sheet(page).getByRole('checkbox', { name }).click()
const rash = (page: Page) => sheet(page).getByRole('switch', { name: 'Diaper Rash' })
const writeNote = async (page: Page, text: string) => {
  // The keyboard types into whatever has the focus, so the click has to come first. It also counts
  // as a click on the note.
  await sheet(page).getByRole('textbox', { name: 'Notes' }).click()
  await page.keyboard.type(text)
}
const answer = async (page: Page, name: string) => {
  const question = page.getByRole('alertdialog')
  await question.getByRole('button', { name }).click()
  // Until the question is gone it could take the next press meant for the sheet.
  await question.waitFor({ state: 'detached' })
}
const closed = (page: Page) => sheet(page).waitFor({ state: 'detached' })
/** What the back end holds, by record. */
async function recordz(): Promise<[string, TrackDbObj][]> {
  const { trackz } = (await phoneOf(anna).call('call', '/family/trackz/sync2', {
    familyKey: profile.familyKey,
    prevSyncKey: null,
  })) as {
    trackz: { [key: string]: TrackDbObj }
  }
  // A deleted record is still delivered, marked with deleteDt; without the filter the list would
  // not become empty after a deletion.
  return Object.entries(trackz).filter(([, track]) => !track.deleteDt)
}
const look = async (page: Page, name: string) => {
  // Pictures are taken on request only, so a normal run skips the wait below as well.
  if (!process.env.EDITOR_PICTURES) return
  mkdirSync(process.env.EDITOR_PICTURES, { recursive: true })
  await page.waitForTimeout(400)
  await page.screenshot({ path: `${process.env.EDITOR_PICTURES}/${name}.png` })
}

test('a diaper change is recorded, edited by two at once, and deleted', async () => {
  await open(anna)
  // Nothing is chosen yet, so this save must be refused with a message and the sheet must stay.
  await press(anna, 'Save')
  await sheet(anna).getByText('Select the type of diaper').waitFor()
  await look(anna, 'refused')
  await toggle(anna, 'dirty')
  await look(anna, 'dirty')
  // The second click must not store the change twice: the comparison below demands exactly one
  // record.
  await sheet(anna).getByRole('button', { name: 'Save' }).dblclick()
  await closed(anna)
  // Polled, since the sheet may close before the back end has the record.
  await expect.poll(recordz).toMatchObject([[expect.any(String), { diaperTypePoop: true }]])
  const [trackKey = ''] = (await recordz())[0] ?? []

  await open(anna, trackKey)
  // Both phones hold the same record open before either of them saves, which is what makes the
  // edits meet.
  await open(ben, trackKey)
  await writeNote(anna, 'from Anna')
  // Left unsaved on purpose: it must outlast the arrival of Anna's note.
  await rash(ben).click()
  await press(anna, 'Save')
  await closed(anna)
  // Ben did nothing to fetch this; the note has to reach his open sheet by itself, and his save
  // must then keep both changes.
  await sheet(ben).getByText('from Anna').waitFor()
  expect(await rash(ben).getAttribute('aria-checked')).toBe('true')
  await look(ben, 'merged')
  await press(ben, 'Save')
  await closed(ben)
  await expect
    .poll(recordz)
    .toMatchObject([[trackKey, { diaperTypePoop: true, diaperTypeRash: true, note: 'from Anna' }]])

  await open(anna, trackKey)
  await press(anna, 'Delete')
  await answer(anna, 'Delete')
  await closed(anna)
  await expect.poll(recordz).toEqual([])
})

test('what is typed survives a restart, and is only discarded after a question', async () => {
  await open(anna)
  await toggle(anna, 'wet')
  await writeNote(anna, 'half a sent')
  // Reloading before the draft has been written would lose it and fail the test for the wrong
  // reason.
  await expect.poll(() => keptText(anna, '.navState')).toContain('half a sent')
  await anna.reload()
  await sheet(anna).getByText('half a sent').waitFor()
  expect(await sheet(anna).getByRole('checkbox', { name: 'wet' }).getAttribute('aria-checked')).toBe('true')

  await press(anna, 'Close')
  await anna.getByText('Do you want to discard these changes?').waitFor()
  await look(anna, 'discard')
  await answer(anna, 'Cancel')
  // Cancel must bring the user back to the draft with its text intact.
  await sheet(anna).getByText('half a sent').waitFor()
  // the phone's back key asks as well
  await anna.keyboard.press('Escape')
  await answer(anna, 'Discard')
  await closed(anna)
  expect(await recordz()).toEqual([])

  // one for a family that the user has left closes by itself
  await phoneOf(anna).call('open', '/activity/diaper', { childKey: 'child1', familyKey: 'left' })
  // A sheet that should vanish gives no event to wait for, so it first gets time to appear.
  // Without this pause the count of 0 could be read before it ever opened.
  await anna.waitForTimeout(500)
  // on a busy machine it may still be on its way, and would take the next one's place
  await expect.poll(() => anna.evaluate(() => document.getAnimations().length)).toBe(0)
  await expect.poll(() => sheet(anna).count()).toBe(0)
  // Closing by itself also means that no error with a retry is left on the screen.
  expect(await anna.getByRole('button', { name: 'Try again' }).count()).toBe(0)

  // untouched, it closes at once
  await open(anna)
  await press(anna, 'Close')
  await closed(anna)
  // Failed requests with a 404 are tolerated; every other error that either phone has logged so
  // far fails the test.
  expect(app.complaints.filter((text) => !text.includes('404'))).toEqual([])
})

test('each control counts one click under its name, and what dirty reveals keeps its state while hidden', async () => {
  await open(ben)
  // Empties the counter, so the clicks from opening the sheet are not compared below.
  await phoneOf(ben).call('takeClicks')
  await toggle(ben, 'dirty')
  await press(ben, 'Texture & Color')
  await toggle(ben, 'Mushy')
  await toggle(ben, 'Green')
  await sheet(ben).getByTestId('poopBlowout').click()
  await rash(ben).click()
  await look(ben, 'details')
  // Folds the section by hand while a texture and a colour are chosen, so that its state differs
  // from what it would take by itself.
  await press(ben, 'Texture & Color')
  await toggle(ben, 'dry')
  await sheet(ben).getByText('Blowout').waitFor({ state: 'hidden' })
  await toggle(ben, 'dirty')
  // The chosen texture would open a fresh section; it is still folded because hiding the rows did
  // not reset the user's choice.
  expect(await sheet(ben).getByRole('button', { name: 'Texture & Color' }).getAttribute('aria-expanded')).toBe('false')
  await writeNote(ben, 'x')
  // One name for each press above, in the same order: poop_detail appears twice for unfolding and
  // folding, poop twice for the two presses on dirty. The last, note, comes from the click into
  // the text box, while the typed x adds none.
  const clicks = 'poop poop_detail poopTexture poopColor poop_blowout rash poop_detail dry poop note'.split(' ')
  expect(await phoneOf(ben).call('takeClicks')).toEqual(clicks.map((click) => `${click}_diaper`))
  await press(ben, 'Close')
  await answer(ben, 'Discard')
  await closed(ben)
})
