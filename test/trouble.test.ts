/** A browser that refuses, and a screen that fails: the app says so and goes on. */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openApp } from './browser'
import { Device } from './device'
import { notes, record } from './diaper'
import { seedFamily } from './seed'

let app: Awaited<ReturnType<typeof openApp>>
let device: Device
beforeAll(async () => {
  app = await openApp()
  // The device is pointed at the server of `app`, so it can only be made after it, and it is
  // removed before that server closes.
  device = new Device(app.server.url, { refusesStorage: true })
  await seedFamily({ url: app.server.url, email: 'anna@home.test', days: 0 })
})
afterAll(async () => {
  await device?.remove()
  await app?.close()
})

test('where the browser refuses to store anything, a notice says so and records reach the server', async () => {
  const phone = await device.start()
  await phone.see('Entries aren’t kept on this phone')
  await phone.page.getByRole('button', { name: 'Dismiss', exact: true }).click()
  await phone.logIn('anna@home.test')
  await record(phone, 'note a')
  const other = await app.newPhone()
  await other.logIn('anna@home.test')
  // The first phone keeps nothing, and the two share nothing but the server, so a note on the
  // second one proves that it arrived there.
  await expect.poll(() => notes(other)).toEqual(['note a'])
  expect(phone.errors).toEqual([])
})

const START_FILE = '**/assets/start-*.js'
// Each row brings a way to break the start and the matching way to mend it. Both act on the page
// between two loads, so the fault shows at the reload and is gone at "Try again".
test.each([
  [
    'that lacks a file',
    {
      advice: /^Your entries are still on this phone\. Check/,
      fail: (page: Page) => page.route(START_FILE, (route) => route.fulfill({ status: 404 })),
      mend: (page: Page) => page.unroute(START_FILE),
    },
  ],
  [
    'on a phone that is full',
    {
      advice: /^Your entries are still on this phone, but it is full\. Make some room/,
      // as Chromium does, also with a database that is there
      async fail(page: Page) {
        // An init script runs before the scripts of the page at every load and stays for good. It
        // therefore asks a flag in `sessionStorage`, which outlives a reload: once the flag is
        // removed, the next load keeps the real `open`.
        await page.addInitScript(() => {
          if (!sessionStorage.getItem('isFull')) return
          IDBFactory.prototype.open = () => {
            throw new DOMException('no room', 'QuotaExceededError')
          }
        })
        await page.evaluate(() => sessionStorage.setItem('isFull', 'yes'))
      },
      mend: (page: Page) => page.evaluate(() => sessionStorage.removeItem('isFull')),
    },
  ],
])('a start %s says that the entries are kept and what helps, and then goes on', async (_, { advice, fail, mend }) => {
  const { page } = await app.newPhone()
  await fail(page)
  await page.reload()
  const sheet = page.getByRole('main')
  // The whole text is compared line by line, so the sheet may hold nothing besides these three.
  await expect
    .poll(async () => (await sheet.innerText()).split(/\n+/))
    .toEqual(['Kuvi couldn’t start', expect.stringMatching(advice), 'Try again'])
  await mend(page)
  await page.getByRole('button', { name: 'Try again' }).click()
  await page.getByTestId('logIn').waitFor()
})

test('a line that loses the data layer at first doesn’t keep anybody from signing in', async () => {
  // Requests that go through a service worker could pass by the route below, and the count would
  // be wrong.
  const phone = await app.newPhone({ serviceWorkers: 'block' })
  const { page } = phone
  let lost = 0
  // Every request is counted, also the one let through: the first three are aborted, the fourth
  // goes on.
  await page.route('**/assets/RootModel-*.js', (route) => (++lost > 3 ? route.continue() : route.abort()))
  await phone.logIn('anna@home.test')
  await phone.see('Mia')
  // Three failures and one success. A higher number would mean that the file was asked for again
  // after it had arrived.
  expect(lost).toBe(4)
})

test('a screen that can’t be drawn gives way to a page that says so, and the others go on', async () => {
  const phone = await app.newPhone()
  await phone.logIn('anna@home.test')
  await phone.see('Mia')
  const { page } = phone
  await page.evaluate(() => {
    // The replacement becomes a property of `document` itself and hides the inherited method.
    // Deleting it further down brings the real one back, with no need to keep a reference outside
    // the page.
    const create = document.createElement
    document.createElement = (name: string) => {
      if (name === 'textarea') throw new Error('no text fields today')
      return create.call(document, name)
    }
  })
  await page.getByTestId('section_DIAPER').getByTestId('add').click()
  await phone.see('Oops! Something went wrong')
  expect(await page.getByTestId('section_DIAPER').count()).toBe(1)
  await page.evaluate(() => Reflect.deleteProperty(document, 'createElement'))
  await phone.press('dismissError')
  // "note a" comes from the first test of this file, so this one depends on it. The failed screen
  // has added nothing.
  await expect.poll(() => notes(phone)).toEqual(['note a'])
  await record(phone, 'note b')
  await expect.poll(() => notes(phone)).toEqual(['note a', 'note b'])
})
