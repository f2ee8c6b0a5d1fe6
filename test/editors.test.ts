/** Every kind of record, from its card through the other caregiver's phone to its deletion. */
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { addDays } from '../src/util/date'
import { camelCase } from '../src/util/text'
import { accessibilityFaults } from './accessibility'
import { openApp, type Phone } from './browser'
import { card, Editor } from './editor'
import { babyKinds, type Kind, MILESTONE, parentKinds } from './editorKinds'
import { watchRecords } from './records'
import { seedFamily } from './seed'

/**
 * Both phones belong to the same family. Anna enters everything and later deletes it, while Ben
 * makes the change in between.
 */
let app: Awaited<ReturnType<typeof openApp>>
let records: Awaited<ReturnType<typeof watchRecords>>
let anna: Phone
let ben: Phone

beforeAll(async () => {
  app = await openApp()
  const { url } = app.server
  const caregiver = { name: 'Ben', email: 'ben@home.test' }
  const nowDt = addDays(new Date(), -75)
  // a baby of two months, of whom nothing is recorded yet
  const seed = await seedFamily({ url, email: 'anna@home.test', days: -1, nowDt, caregiver, postpartum: true })
  records = await watchRecords(url, seed)
  anna = await app.newPhone({ reducedMotion: 'reduce' })
  ben = await app.newPhone({ reducedMotion: 'reduce' })
  await Promise.all([anna.logIn(seed.email), ben.logIn(caregiver.email)])
  // Anna's is the phone that is taken offline further down, so it has to be ready before the first
  // test.
  await anna.installed()
})
afterAll(async () => {
  await records?.close()
  await app?.close()
})

/** The names of the clicks that are counted on that phone from now on; each is marked for performance recordings. */
async function watchClicks({ page }: Phone) {
  // The handle points to the live array in the page, so later reads see names that were added
  // after this call. A second watch on the same page replaces the first, and a reload ends it.
  const names = await page.evaluateHandle(() => {
    const marks: string[] = []
    // Set on the object itself, this hides the prototype's method, which is still called so that
    // the marks really are cleared.
    performance.clearMarks = (name = '') => {
      marks.push(name)
      Performance.prototype.clearMarks.call(performance, name)
    }
    return marks
  })
  // Marks that don't start with "click " yield an empty array, which flatMap drops.
  const read = async () => (await names.jsonValue()).flatMap((name) => /^click (.*)/.exec(name)?.[1] ?? [])
  // A set, because the tests ask which clicks were counted and not how often.
  return async () => new Set(await read())
}

/**
 * Kinds share a card by the part before the dot: FEED.BREAST and FEED.COMBO both stand on FEED.
 */
const groupOf = ({ key }: Kind) => key.split('.')[0] ?? key
const onCard = (phone: Phone, kind: Kind) =>
  card(phone, groupOf(kind)).getByRole('button').filter({ hasText: kind.shows }).last()

async function add(phone: Phone, kind: Kind): Promise<Editor> {
  const editor = new Editor(phone, kind.title)
  const group = groupOf(kind)
  // A milestone is ticked in a checklist before its editor appears, so it takes its own way. For
  // groups that hold several kinds, the key tells the editor which to choose; the others need
  // none.
  if (kind.key !== 'GROW.MILESTONE')
    return editor.add(group, ['FEED', 'GROW', 'MEDICAL'].includes(group) ? kind.key : undefined)
  await card(phone, group).getByTestId('add').click()
  await phone.press(`select_${kind.key}`)
  await phone.page.getByRole('checkbox', { name: MILESTONE }).click()
  return editor.loaded()
}

/** From its card, or from the list that the card leads to. */
async function open(phone: Phone, kind: Kind): Promise<Editor> {
  await onCard(phone, kind).click()
  const history = phone.page.getByTestId(kind.key === 'GROW' ? 'growSummary' : 'trackRow')
  // For kinds with a "listed" text, the card opens a history first, and the entry has to be
  // pressed there too.
  if (kind.listed) await history.getByText(kind.listed).last().click()
  return new Editor(phone, kind.title).loaded()
}
const leaveList = ({ page }: Phone) => page.getByLabel(/back$/i).filter({ visible: true }).last().click()

describe.each([
  { profile: 'Mia', kinds: babyKinds },
  { profile: 'Anna', kinds: parentKinds },
])('$profile', ({ kinds, profile }) => {
  beforeAll(async () => {
    for (const phone of [anna, ben]) {
      // The profile is switched only if the other one is showing, since each phone remembers its
      // own.
      if (!(await phone.read('childName')).includes(profile)) await phone.press('childName')
      await phone.at('childName').getByText(profile).waitFor()
    }
  })

  describe('offline', () => {
    // Everything is entered without a connection. Going online again in afterAll is what lets the
    // records reach the server for the next test.
    beforeAll(() => anna.page.context().setOffline(true))
    afterAll(() => anna.page.context().setOffline(false))

    test.each(kinds)('$key is entered, and stands on its card', async (kind) => {
      const editor = await add(anna, kind)
      const clicks = await watchClicks(anna)
      await kind.fill(editor)
      expect(await accessibilityFaults(anna.page)).toEqual([])
      // Pressed twice on purpose: a second press must not make a second record. The test on
      // arrival finds out by comparing the number of records.
      await editor.button('Save').dblclick()
      await editor.closed()
      expect(await clicks()).toEqual(new Set([...kind.clicks, `save_${camelCase(kind.key)}`]))
      if (kind.key === 'GROW.MILESTONE') await leaveList(anna)
      await onCard(anna, kind).waitFor()
    })
  })

  test('each arrives once, as it was entered', async () => {
    // The length is awaited first, then the contents are compared in order. This relies on the
    // previous profile having deleted all its records.
    await expect.poll(records.added).toHaveLength(kinds.length)
    expect(await records.added()).toMatchObject(kinds.map(({ stored }) => stored))
  })

  test.each(kinds)('$key is changed by the other caregiver, and deleted', async (kind) => {
    // Both phones have the same record open at once, so Ben's change has to reach an editor that
    // Anna is already looking at.
    const [annas, bens] = await Promise.all([open(anna, kind), open(ben, kind)])
    await expect.poll(() => bens.sheet.getByText('Activity saved by Anna').count()).toBe(profile === 'Mia' ? 1 : 0)
    // For most kinds the note was empty and becomes " seen by Ben" with its leading space; the
    // journal entry becomes "A quiet morning seen by Ben".
    const note = `${kind.key === 'PARENT_NOTE' ? kind.shows : ''} seen by Ben`
    const [annasClicks, bensClicks] = await Promise.all([watchClicks(anna), watchClicks(ben)])
    // above the text of a journal entry, too, typing goes on after it
    await ben.at('note!editor').click({ position: { x: 60, y: 16 } })
    await ben.page.keyboard.type(' seen by Ben')
    await bens.save()
    await expect.poll(() => anna.at('note').inputValue()).toBe(note)
    // Each round ends by deleting its record, so the first one left is that of the current kind.
    // The spread comes first so that the changed note overrides the one that a journal entry was
    // stored with.
    await expect
      .poll(async () => (await records.added())[0])
      .toMatchObject({ ...kind.stored, note: expect.stringContaining('Ben') })
    await annas.delete()
    // the rows of a combined feed count as those of the feeds that it combines
    const rows = camelCase(kind.key === 'FEED.COMBO' ? 'FEED.BREAST' : kind.key)
    expect(await bensClicks()).toEqual(new Set([`note_${rows}`, `save_${camelCase(kind.key)}`]))
    expect(await annasClicks()).toEqual(new Set([`delete_${rows}`]))
    for (const phone of [anna, ben]) {
      if (kind.listed) await leaveList(phone)
      await onCard(phone, kind).waitFor({ state: 'detached' })
    }
  })
})

// Has to stay last: it holds only once both profiles have deleted everything they entered.
test('nothing is left, and nothing went wrong unseen', async () => {
  await expect.poll(records.added).toEqual([])
  expect([...anna.errors, ...ben.errors]).toEqual([])
})
