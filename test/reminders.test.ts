/** One parent's morning with reminders: each kind is made, seen on its card, edited, switched and deleted, and one rings. */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { phoneOf } from '../src/activity/editors/testing/openCaregivers'
import type { TrackForm } from '../src/commons/types'
import { accessibilityFaults } from './accessibility'
import { Phone } from './browser'
import { notificationsOf } from './notifications'
import { openBrowser } from './openBrowser'
import { seedFamily } from './seed'

const at = (time: string) => new Date(`2026-03-18T${time}Z`)
let browser: Awaited<ReturnType<typeof openBrowser>>
let anna: Phone

beforeAll(async () => {
  browser = await openBrowser('editors')
  const more: TrackForm[] = [
    { trackTypeKey: 'FEED.BOTTLE', beginDt: at('09:00') },
    { trackTypeKey: 'PUMP', beginDt: at('09:10') },
    { trackTypeKey: 'SLEEP', beginDt: at('05:00'), endDt: at('07:00') },
  ]
  await seedFamily({ url: browser.server.url, email: 'anna@home.test', days: -1, nowDt: at('09:30'), more })
  anna = new Phone(await browser.newPage('?app', { hasTouch: true, timezoneId: 'UTC' }))
  await anna.page.clock.install({ time: at('09:30') })
  await anna.page.reload()
  await anna.logIn('anna@home.test')
  await anna.page.context().grantPermissions(['notifications'])
  await openList()
})
afterAll(() => browser?.close())

async function openList() {
  await anna.tap('Menu')
  await anna.page.getByText('Set Reminders').click()
}
/** Without the countdowns, which go on while the test runs. */
const plain = (text: string) => text.replace(/\s+/g, ' ').replace(/ in (\d+[hm] )+/, ' ')
const expectRows = (...rows: string[]) =>
  expect.poll(async () => (await anna.page.getByTestId('reminder').allInnerTexts()).map(plain)).toEqual(rows)
const cardRow = (group: string) => anna.at(`section_${group}`).getByRole('button', { name: /^Next / })
const sheet = () => anna.page.getByRole('dialog', { name: /Reminder$/ })

async function add(kind: string) {
  await anna.tap('Recurring Reminder')
  await anna.press(`select_${kind}_GAP_DAY`)
}
async function choose(field: string, label: string) {
  await anna.press(`${field}!editor`)
  await anna.page.locator(`select[data-testid="${field}"]`).selectOption({ label })
}
async function typeInto(field: string, digits: string) {
  await anna.press(`${field}!editor`)
  await anna.page.keyboard.type(digits)
}
async function finish(button = 'Save') {
  await anna.tap(button)
  await sheet().waitFor({ state: 'detached' })
}

const PUMP = 'Pump Reminder Next session at 11:10 AM'
const FEED = 'Feed Reminder for Mia Next feeding at 11:00 AM'
const NAP = 'Nap Reminder for Mia Next nap at 10:15 AM'

test('a feed reminder needs a time between feeds, and a double tap on Save makes one', async () => {
  await add('FEED')
  expect(await sheet().getByRole('button', { name: 'Save' }).isDisabled()).toBe(true)
  await anna.press('duration!editor')
  const hours = sheet().getByRole('combobox').first()
  await hours.selectOption({ index: 0 })
  await anna.tap('Save')
  await anna.see('Must be between 1m and 8h', 'There is a problem with your entry')
  await anna.press('duration!editor')
  await hours.selectOption({ index: 2 })
  await sheet().getByRole('button', { name: 'Save' }).dblclick()
  await sheet().waitFor({ state: 'detached' })
  await expectRows(FEED)
})

test('another kind takes the sheet’s place, and Back closes a page before its sheet', async () => {
  await add('PUMP')
  await anna.tap('Type')
  await anna.page.getByRole('radio', { name: /^Nap/ }).click()
  await phoneOf(anna.page).call('takeClicks')
  await anna.tap('Back')
  await anna.see('Naps per day')
  await anna.gone('duration!editor')
  expect(await phoneOf(anna.page).call('takeClicks')).toEqual(['cancel_reminderPumpGapDay'])

  await anna.tap('Daytime Hours')
  await anna.page.keyboard.press('Escape')
  await sheet().getByRole('button', { name: 'Close' }).waitFor()
  await anna.page.keyboard.press('Escape')
  await sheet().waitFor({ state: 'detached' })
  await expectRows(FEED)
})

test('naps at fixed times are checked row by row, and can become wake windows', async () => {
  await add('SLEEP')
  await choose('sleepCount', '2')
  await choose('scheduleTypeKey', 'Fixed Times')
  await typeInto('scheduleTimePartialz_0_h', '8')
  await anna.press('scheduleTimePartialz_0_half')
  await anna.press('scheduleTimePartialz_1_half')
  await typeInto('scheduleTimePartialz_1_h', '10')
  await expect.poll(() => anna.read('scheduleTimePartialz#1!error')).toBe('Must be after previous nap')
  expect(await anna.read('scheduleTimePartialz#0!error')).toBe('Must be during daytime hours')
  expect(await accessibilityFaults(anna.page)).toEqual([])
  await anna.press('scheduleTimePartialz_0_half')
  await typeInto('scheduleTimePartialz_0_h', '9')
  await typeInto('scheduleTimePartialz_0_m', '55')
  await finish()
  await expectRows(FEED, 'Nap Reminder for Mia Next nap at 9:55 AM')

  await anna.tap('Nap Reminder')
  await choose('scheduleTypeKey', 'Wake Windows')
  await typeInto('sleepDurationz_0_0', '1')
  await typeInto('sleepDurationz_0_1', '135')
  expect(await anna.read('sleepDurationz_0_0!editor')).toMatch(/^1\s?h$/)
  await anna.press('sleepDurationz_1_0!editor')
  await expect.poll(() => anna.read('sleepDurationz_0_0!editor')).toMatch(/^3\s?h$/)
  await finish()
  await expectRows(FEED, NAP)
})

test('pump, custom and one-time reminders are made offline, and all outlive a reload', async () => {
  await anna.page.evaluate(async () => void (await navigator.serviceWorker.ready))
  await anna.page.context().setOffline(true)
  await add('PUMP')
  await anna.press('duration!editor')
  await finish()
  await add('CUSTOM')
  await anna.page.getByRole('textbox', { name: 'Name' }).fill('Vitamin D')
  await anna.press('sleepCount!editor')
  await finish()
  await anna.tap('One-time Reminder')
  await anna.page.getByRole('checkbox', { name: 'Feed' }).click()
  await anna.page.getByRole('checkbox', { name: 'Diaper' }).click()
  await finish('Set')

  await anna.page.context().setOffline(false)
  await anna.page.reload()
  await expect.poll(async () => plain(await cardRow('FEED').innerText())).toBe('Next feeding at 11:00 AM')
  expect(plain(await cardRow('SLEEP').innerText())).toBe('Next nap at 10:15 AM')
  expect(plain(await cardRow('PUMP').innerText())).toBe('Next session at 11:10 AM')
  await cardRow('FEED').click()
  const once = expect.stringMatching(/^11:3\d AM 2h diaper reminder Delete$/)
  await expectRows(PUMP, once, FEED, NAP, 'Custom Reminder for Mia Vitamin D Next alert at 1:00 PM')
  expect(await accessibilityFaults(anna.page)).toEqual([])
})

test('reminders are edited, switched off and deleted', async () => {
  await anna.tap('Delete 2h')
  await anna.answer('Delete')
  await anna.tap('Custom Reminder')
  await anna.page.getByRole('textbox', { name: 'Name' }).fill('Drops')
  await finish()
  await anna.tap('Pump Reminder')
  await anna.tap('Reminder Hours')
  await anna.press('nightEnd!editor')
  await anna.page.getByRole('spinbutton', { name: 'Hour' }).press('ArrowUp')
  await anna.tap('Done')
  await anna.tap('Back')
  await finish()
  await anna.page.getByRole('switch', { name: 'Nap Reminder for Mia' }).click()
  const off = 'Nap Reminder for Mia Reminder off'
  await expectRows(
    'Pump Reminder 2h 0m recurring reminder',
    FEED,
    off,
    'Custom Reminder for Mia Drops Next alert at 1:00 PM',
  )

  for (const name of ['Pump Reminder', 'Custom Reminder']) {
    await anna.tap(name)
    await anna.press('delete')
    await anna.answer('Delete')
    await sheet().waitFor({ state: 'detached' })
  }
  await expectRows(FEED, off)
})

test('the feed reminder rings once in the open app, offline, and its press leads home; the nap that is off stays silent', async () => {
  const { page } = anna
  const worker = page.context().serviceWorkers().at(-1)
  const shown = async () => (await notificationsOf(page)).map(({ body }) => body)
  await page.context().setOffline(true)
  await page.clock.pauseAt(at('10:59:30'))
  await anna.see('Next feeding in 1m at 11:00 AM')
  expect(await shown()).toEqual([])
  await page.clock.runFor(31_000)
  await page.clock.resume()
  await expect.poll(shown).toEqual(['🍼 Feeding Reminder for Mia'])

  await worker?.evaluate(async () => {
    const scope = self as unknown as ServiceWorkerGlobalScope
    const [notification] = (await scope.registration.getNotifications()) as [Notification]
    scope.dispatchEvent(Object.assign(new NotificationEvent('notificationclick', { notification }), { waitUntil() {} }))
  })
  await anna.see('🍼 Feeding Reminder for Mia')
  await anna.gone('reminder')

  // whatever would ring again, here or at the next start, comes before this one
  await page.context().setOffline(false)
  await page.reload()
  await openList()
  await anna.tap('One-time Reminder')
  await sheet().getByRole('combobox').first().selectOption({ index: 0 })
  await sheet().getByRole('combobox').last().selectOption({ index: 5 })
  await finish('Set')
  await page.clock.fastForward('05:01')
  await expect.poll(shown).toEqual(['⏰ Reminder'])
  expect(anna.errors).toEqual([])
})
