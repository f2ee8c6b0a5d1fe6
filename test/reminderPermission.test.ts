/** What the reminder list says while a reminder could not ring. */
import type { BrowserContextOptions } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { openApp, type Phone } from './browser'
import { seedFamily } from './seed'

let app: Awaited<ReturnType<typeof openApp>>
let phone: Phone

beforeAll(async () => {
  app = await openApp()
  await seedFamily({ url: app.server.url, email: 'anna@home.test', days: -1 })
})
afterEach(() => phone.page.context().close())
afterAll(() => app?.close())

async function openList(address: string, options: BrowserContextOptions = {}, browserTraits?: () => void) {
  phone = await app.newPhone(options)
  if (browserTraits) await phone.page.addInitScript(browserTraits)
  await phone.page.goto(address)
  // without https, a notice that nothing is kept on the device lies over the menu
  const notice = phone.page.getByRole('button', { name: 'Dismiss', exact: true })
  await phone.page.addLocatorHandler(notice, (close) => close.click())
  await phone.logIn('anna@home.test')
  await phone.tap('Menu')
  await phone.page.getByText('Set Reminders').click()
}

/** In the browser's settings, and back to the app. */
async function permit(setting: 'granted' | 'denied') {
  const session = await phone.page.context().newCDPSession(phone.page)
  const { browserContextId } = (await session.send('Target.getTargetInfo')).targetInfo
  await session.send('Browser.setPermission', { permission: { name: 'notifications' }, setting, browserContextId })
  await phone.page.waitForFunction((state) => Notification.permission === state, setting)
  await comeBack()
}
const comeBack = () =>
  phone.page.evaluate(() => {
    for (const state of ['hidden', 'visible']) {
      Object.defineProperty(document, 'hidden', { configurable: true, value: state === 'hidden' })
      Object.defineProperty(document, 'visibilityState', { configurable: true, value: state })
      document.dispatchEvent(new Event('visibilitychange'))
    }
  })

test('the list waits for notifications and exact alarms, names what is missing, and says what to do after a refusal', async () => {
  // wide, for the phone's settings beside the app
  await openList(`${app.address}?os=android`, { viewport: { width: 1100, height: 844 } })
  const { page } = phone
  const alarms = page.getByRole('switch', { name: 'Exact alarms' })
  await phone.see('Turn on notifications to use reminders.', 'Enable notifications')
  expect(await phone.at('pushObstacle').count()).toBe(0)

  await phone.tap('Around the app')
  await alarms.click()
  await comeBack()
  await phone.see('Turn on notifications and "Alarms & reminders" to use reminders.', 'Enable reminders')
  await permit('granted')
  await phone.see('Turn on "Alarms & reminders" to use reminders.')
  await phone.tap('Enable "Alarms & reminders"')
  await alarms.click()
  await phone.tap('Back to the app')
  await phone.tap('One-time Reminder')
  await phone.tap('Set')
  await phone.see('2h reminder', 'Add a new reminder')

  await page.setViewportSize({ width: 390, height: 844 })
  await permit('denied')
  const advice = 'To get reminders, allow notifications for Kuvi in the settings of your phone or browser.'
  await phone.see(advice)
  expect(await phone.at('reminder').count()).toBe(0)
  await phone.tap('Enable notifications')
  await phone.see('OK')
  await page.getByRole('dialog').getByText(advice).waitFor()
  await phone.tap('OK')
  await permit('granted')
  await phone.see('2h reminder')
  expect(await phone.at('pushObstacle').count()).toBe(0)
})

test('an iPhone’s browser tab is sent to the home screen', async () => {
  await openList(app.address, {}, () => {
    Object.assign(navigator, { standalone: false })
    for (const name of ['Notification', 'PushManager']) Reflect.deleteProperty(globalThis, name)
  })
  await phone.see('To get reminders, tap Share, choose “Add to Home Screen” and open Kuvi from there.')
})

test('an address without https is named as the reason', async () => {
  // this machine too, but not one that a browser trusts
  await openList(app.address.replace('localhost', '0.0.0.0'))
  await phone.see('To get reminders, open Kuvi at an address that begins with https.')
})

test('a browser that allows notifications but can’t subscribe says so above the first reminder', async () => {
  await openList(app.address, { colorScheme: 'dark' })
  await permit('granted')
  await phone.page.evaluate(async () => {
    await navigator.serviceWorker.ready
    PushManager.prototype.subscribe = () => Promise.reject(new DOMException('no push service', 'AbortError'))
  })
  await phone.tap('One-time Reminder')
  await phone.tap('Set')
  await phone.see(
    'To get reminders while Kuvi is closed, open it in another browser, and not in a private window.',
    '2h reminder',
  )
})
