/** A parent who cares for the babies of two families has one pump reminder, which says the same wherever it is seen. */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { phoneOf } from '../src/activity/editors/testing/openCaregivers'
import type { TrackForm } from '../src/commons/types'
import { HOUR } from '../src/util/date'
import { Phone } from './browser'
import { card, Editor } from './editor'
import { openBrowser } from './openBrowser'
import { openReader, seedFamily } from './seed'

const at = (time: string) => new Date(`2026-03-18T${time}Z`)
const pumped = (time: string): TrackForm => ({ trackTypeKey: 'PUMP', beginDt: at(time) })
let browser: Awaited<ReturnType<typeof openBrowser>>
let anna: Phone

// The order matters: Anna's account has to exist before Ben's family can invite her, and joining
// needs the key of that family. The permission for notifications is given before the reminder is
// saved.
beforeAll(async () => {
  browser = await openBrowser('editors')
  const { url } = browser.server
  const seed = { url, days: -1, nowDt: at('09:30') }
  const leo = { stored: { type: 'CHILD', name: 'Leo', birthDate: '2026-03-18' } }
  const home = await seedFamily({ ...seed, email: 'anna@home.test', more: [pumped('09:10')], profiles: { leo } })
  const invited = [{ name: 'Anna', email: home.email }]
  // Abe comes first by name
  const other = { ...seed, email: 'ben@home.test', babyName: 'Abe', more: [pumped('07:00')], invited }
  const { familyKey } = await seedFamily(other)
  const reader = await openReader(url, home.email)
  await reader.call('/familyInvite/join', { familyKey, multiFamily: true })
  await reader.close()
  anna = new Phone(await browser.newPage('?app', { hasTouch: true, timezoneId: 'UTC' }))
  await anna.page.clock.install({ time: at('09:30') })
  await anna.page.reload()
  await anna.logIn(home.email)
  await anna.page.context().grantPermissions(['notifications'])
  // By day the next session is due two hours after the last one. Anna's family pumped at 9:10,
  // which gives 11:10; the 7:00 of Ben's family would give 9:00, already past at 9:30.
  await phoneOf(anna.page).call('saveReminder', {
    type: 'PUMP_GAP_DAY',
    duration: 2 * HOUR,
    nightBeginEnd: { begin: { hours: 19 }, end: { hours: 7 } },
    notificationKey: '1',
  })
})
afterAll(() => browser?.close())

async function choose(baby: string) {
  // A baby already in view needs no dialog, so callers may name the babies in any order.
  if ((await anna.read('childName')) === baby) return
  await anna.press('childName')
  await anna.page.getByRole('dialog').getByText(baby, { exact: true }).click()
  await expect.poll(() => anna.read('childName')).toBe(baby)
}
/** The time that the cards of these babies name, and the list. */
async function expectNext(time: string, babies: string[]) {
  // The time left, between "in" and "at", depends on the running clock and is left open; the time
  // of day has to fit exactly.
  const next = new RegExp(`^Next session in .* at ${time}`)
  for (const baby of babies) {
    await choose(baby)
    await card(anna, 'PUMP').getByRole('button', { name: next }).waitFor()
  }
  await anna.tap('Menu')
  await anna.page.getByText('Set Reminders').click()
  await anna.at('reminder').getByText(next).waitFor()
  await anna.page.goBack()
  // Waits until the list is gone, so that the next step finds the card again. The last of the
  // babies stays chosen.
  await anna.gone('reminder')
}

test('it follows the family that pumped last, also while pumping is off for the first baby there', async () => {
  // Mia comes last on purpose: she stays in view, so the steps below switch pumping off for her.
  await expectNext('11:10', ['Abe', 'Leo', 'Mia'])
  await anna.press('trackConfig')
  await anna.press('PUMP')
  await anna.tap('Save')
  await anna.gone('section_PUMP')
  await expectNext('11:10', ['Abe', 'Leo'])

  await choose('Abe')
  // With the clock held still, the timer starts and stops at 9:50 sharp, and two hours later is
  // 11:50.
  await anna.page.clock.setFixedTime(at('09:50'))
  const editor = await new Editor(anna, 'Pump').add('PUMP')
  await editor.press('Start Timer')
  await editor.press('Stop Timer')
  await editor.save()
  // Leo belongs to the other family, and his card has to follow the pumping recorded for Abe.
  await expectNext('11:50', ['Leo', 'Abe'])
  expect(anna.errors).toEqual([])
})
