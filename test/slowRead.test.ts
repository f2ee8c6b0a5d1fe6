/** A database that takes its time, as during a first sync: nobody waits for it, and nothing is lost by not waiting. */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { openApp, type Phone } from './browser'
import { card, Editor } from './editor'
import { runningSleep, seedFamily } from './seed'

const SLEPT = /1h\s4\dm/

let app: Awaited<ReturnType<typeof openApp>>
let phone: Phone
beforeAll(async () => {
  app = await openApp()
  await seedFamily({ url: app.server.url, email: 'anna@home.test', days: 0, more: [runningSleep(100)] })
  phone = await app.newPhone()
  await phone.page.addInitScript(`{
    const own = Object.getOwnPropertyDescriptor(Worker.prototype, 'onmessage')
    const set = function (listener) {
      own.set.call(this, (event) => setTimeout(() => listener.call(this, event), Number(sessionStorage.late ?? 0)))
    }
    Object.defineProperty(Worker.prototype, 'onmessage', { ...own, set })
  }`)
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
