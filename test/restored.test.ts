/** A lost phone, and a server that went back to a copy: who still hears of the baby, and whose the family is. */
import { cpSync, rmSync } from 'node:fs'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openApp, type Phone } from './browser'
import { seedFamily } from './seed'
import { signUp, tellBaby } from './signUp'

/** On the log-in page, which opens by itself above the first one: a press that is meant for that one's button would wait for it in vain. */
const AGAIN = 'Please log in again. Your entries are kept.'

let app: Awaited<ReturnType<typeof openApp>>
beforeAll(async () => {
  app = await openApp()
  await seedFamily({ url: app.server.url, email: 'anna@home.test', babyName: 'Leo', days: 1 })
})
afterAll(() => app?.close())

test('a lost phone is silent once there is a new password, and has its reminders when its user is back', async () => {
  const phone = await app.newPhone()
  await phone.logIn('anna@home.test')
  await phone.page.context().grantPermissions(['notifications'])
  await phone.installed()
  await phone.tap('Menu')
  await phone.page.getByText('Set Reminders').click()
  await phone.tap('Recurring Reminder')
  await phone.press('select_FEED_GAP_DAY')
  await phone.press('duration!editor')
  await phone.page.getByRole('dialog').getByRole('combobox').first().selectOption({ index: 2 })
  await phone.tap('Save')
  const { accounts, reminders } = app.server
  const planned = () => reminders.store.plannedFamilies().length
  await expect.poll(planned, { timeout: 60_000 }).toBe(1)

  await accounts.setPassword(accounts.findByEmail('anna@home.test') ?? expect.fail(), 'blue-pear-8')
  expect(planned()).toBe(0)
  await phone.see(AGAIN)
  expect(planned()).toBe(0)
  await phone.signIn('anna@home.test', 'blue-pear-8')
  await expect.poll(planned, { timeout: 60_000 }).toBe(1)
}, 300_000)

/** Gives what puts the copy back. */
async function copyServer() {
  const copy = `${app.dataDir}-copy`
  await app.restartServer(() => cpSync(app.dataDir, copy, { recursive: true }))
  return () =>
    app.restartServer(() => {
      rmSync(app.dataDir, { recursive: true })
      cpSync(copy, app.dataDir, { recursive: true })
    })
}
const isAsked = (phone: Phone) => phone.page.getByText('Erase your earlier entries?').waitFor()

test('whoever signs up again after a restore is asked before the only copy of their entries goes', async () => {
  const restore = await copyServer()
  const phone = await app.newPhone()
  await signUp(phone, 'Zoe')
  await tellBaby(phone, 'Kim', new Date(Date.now() - 1e10))
  await phone.gone('birthDate_0')
  await restore()
  // it can't know that her account is gone, too
  await phone.see(AGAIN)
  // once it has slid in
  await phone.page.waitForTimeout(500)
  await phone.page.goBack()
  await signUp(phone, 'Zoe')
  await isAsked(phone)
  await phone.answer('Log Out')
  await phone.at('logIn').waitFor()
  await phone.page.reload()
  await phone.see(AGAIN)
  await phone.signIn('zoe@home.test')
  await isAsked(phone)
  await phone.answer('Erase')
  await phone.see('Tell us about your baby')
}, 300_000)
