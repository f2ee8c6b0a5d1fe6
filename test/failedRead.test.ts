/** A query that fails: the screen says so, and fills on "Try again". */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { DAY } from '../src/util/date'
import { openApp, type Phone } from './browser'
import { notes, record } from './diaper'
import { card } from './editor'
import { seedFamily } from './seed'

const SENTENCE = 'This could not be loaded.'

let app: Awaited<ReturnType<typeof openApp>>
let phone: Phone
beforeAll(async () => {
  app = await openApp()
  await seedFamily({ url: app.server.url, email: 'anna@home.test', days: 0 })
  phone = await app.newPhone()
  // SQLite itself refuses: queries for a profile's records reach it with a table that isn't there
  await phone.page.addInitScript(`{
    const post = Worker.prototype.postMessage
    Worker.prototype.postMessage = function (message, ...rest) {
      const text = sessionStorage.broken ? JSON.stringify(message) : ''
      const isQuery = text.includes('select ') && text.includes('ifnull(childKey')
      post.call(this, isQuery ? JSON.parse(text.replaceAll('from trackz', 'from nowhere')) : message, ...rest)
    }
  }`)
  // An init script only takes effect on the next page load, so the page is loaded again before
  // logging in. From then on, the script looks at sessionStorage with each message to a worker.
  await phone.page.reload()
  await phone.logIn('anna@home.test')
  await record(phone, 'note a')
})
afterAll(() => app?.close())

/**
 * The flag lies in sessionStorage and so outlives a reload of the same tab, which lets a test
 * break the queries before the app starts.
 */
const breakQueries = () => phone.page.evaluate("sessionStorage.broken = 'yes'")
/** No sooner, or a sync that ends meanwhile would fill the screen by itself. */
const mendAtNextPress = () =>
  phone.page.evaluate(() =>
    addEventListener('click', () => sessionStorage.removeItem('broken'), { capture: true, once: true }),
  )

test('today’s summary says so for as long as it fails, and never that nothing happened', async () => {
  // the home screen beneath may fail as well
  const sheet = phone.at('period').locator('../..')
  const tryAgain = sheet.getByRole('button', { name: 'Try again' })
  await breakQueries()
  await phone.press('todaySummary')
  await tryAgain.click()
  // A trial click presses nothing; it only waits until the button is back and can be pressed. So
  // the second failure is complete before the text is read.
  await tryAgain.click({ trial: true })
  expect(await sheet.innerText()).toContain(SENTENCE)
  expect(await sheet.innerText()).not.toMatch(/No activity/i)
  // Arms a listener that lifts the failure during the capture phase of the next click, ahead of
  // the button's own handler. The query which that click starts is then the first to succeed.
  await mendAtNextPress()
  await tryAgain.click()
  // Either text will do, as this test is about the summary being filled again and not about what
  // it holds.
  await expect.poll(() => sheet.innerText(), { timeout: 30_000 }).toMatch(/Diaper|No activity/i)
  expect(await sheet.innerText()).not.toContain(SENTENCE)
  await phone.page.goBack()
})

test('the home screen says so at a start, and fills again', async () => {
  await breakQueries()
  await phone.page.reload()
  await phone.see(SENTENCE, 'Mia')
  await mendAtNextPress()
  await phone.press('tryAgain')
  await phone.gone('readFailure')
  // The note was recorded before the failure, so its return shows that only reading was disturbed.
  await expect.poll(() => notes(phone)).toEqual(['note a'])
  expect(phone.errors).toEqual([])
})

test('and when its summary begins anew, instead of showing the last one for good', async () => {
  const diaper = card(phone, 'DIAPER')
  // Installed before the reload, so that the app starts on the controlled clock and the jump of a
  // day reaches its timers.
  await phone.page.clock.install()
  await phone.page.reload()
  await diaper.getByText('Last change').waitFor()
  // Only now, after the card has been filled once: the test needs an old result that could wrongly
  // stay on show.
  await breakQueries()
  await phone.page.clock.fastForward(DAY)
  await phone.see(SENTENCE)
  // After the jump, the failed card must be empty. "Last change" still standing there would be
  // yesterday's answer passed off as today's.
  expect(await diaper.innerText()).toBe('')
  await mendAtNextPress()
  await phone.press('tryAgain')
  await diaper.getByText('Last change').waitFor()
  expect(await phone.page.getByText(SENTENCE).count()).toBe(0)
})
