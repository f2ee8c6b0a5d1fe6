/** A database that takes its time, as during a first sync: nobody waits for it, and nothing is lost by not waiting. */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { DAY } from '../src/util/date'
import { openApp, type Phone } from './browser'
import { card, Editor } from './editor'
import { runningSleep, seedFamily } from './seed'

const SLEPT = /1h\s4\dm/

let app: Awaited<ReturnType<typeof openApp>>
let phone: Phone
beforeAll(async () => {
  app = await openApp()
  await seedFamily({
    url: app.server.url,
    email: 'anna@home.test',
    days: 0,
    more: [runningSleep(100)],
    sibling: { name: 'Zoe', days: -1 },
  })
  phone = await app.newPhone()
  await phone.page.addInitScript(`{
    const own = Object.getOwnPropertyDescriptor(Worker.prototype, 'onmessage')
    const set = function (listener) {
      own.set.call(this, (event) => setTimeout(() => listener.call(this, event), Number(sessionStorage.late ?? 0)))
    }
    Object.defineProperty(Worker.prototype, 'onmessage', { ...own, set })
  }`)
  await phone.page.clock.install()
  await phone.page.reload()
  await phone.logIn('anna@home.test')
  await card(phone, 'SLEEP').getByText(SLEPT).first().waitFor()
})
afterAll(() => app?.close())
beforeEach(() => beLate(0))

const beLate = (millis: number) => phone.page.evaluate(`sessionStorage.late = '${millis}'`)

test('a running timer never looks like one to be started, be it opened from its card or by a restart', async () => {
  const editor = new Editor(phone, 'Sleep')
  const timer = editor.sheet.getByRole('button', { name: / Timer$/ })
  await beLate(1000)
  await card(phone, 'SLEEP').getByTestId('add').click()
  expect(await timer.innerText()).toBe('Stop Timer')
  await editor.loaded()
  await beLate(200)
  await phone.page.reload()
  await timer.click()
  await editor.save()
  await card(phone, 'SLEEP').getByText('Sleeping').waitFor({ state: 'detached' })
  await card(phone, 'SLEEP').getByText(SLEPT).first().waitFor()
})

test('who closes a feed as soon as it is stopped is asked nothing, though it was only just started', async () => {
  const editor = await new Editor(phone, 'Breastfeed').add('FEED', 'FEED.BREAST')
  await beLate(300)
  for (const name of ['Start Left', 'Stop Left', 'Close']) await editor.press(name)
  await editor.closed()
})

test('the cards stay filled while the summary of the next day is read, but never with that of another baby', async () => {
  const sleep = card(phone, 'SLEEP')
  await sleep.getByTestId('item').first().waitFor()
  await beLate(1000)
  await phone.page.evaluate(`{
    const card = document.querySelector('[data-testid="section_SLEEP"]')
    const look = () => (window.isEmptied ||= !card.isConnected || !card.innerText.includes('Woke up'))
    new MutationObserver(look).observe(document.body, { childList: true, characterData: true, subtree: true })
  }`)
  await phone.page.clock.fastForward(DAY)
  await expect.poll(() => sleep.getByTestId('item').count()).toBe(0)
  expect(await phone.page.evaluate('window.isEmptied')).toBe(false)

  await phone.press('childName')
  await expect.poll(() => phone.read('childName')).toBe('Zoe')
  expect(await sleep.innerText()).not.toContain('Woke up')
  await sleep.getByText('Sleep', { exact: true }).waitFor()
  expect(await sleep.innerText()).not.toContain('Woke up')
})
