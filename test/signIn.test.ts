/** Ways in that fail, each with a way on. */
import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startMailServer } from '../hosted/testing/mailServer'
import { openApp, type Phone } from './browser'
import { notes, record } from './diaper'
import { changePassword, seedFamily, seedNewcomer } from './seed'
import { signUp } from './signUp'

let app: Awaited<ReturnType<typeof openApp>>
beforeAll(async () => {
  app = await openApp()
  const phone = await app.newPhone()
  await phone.press('next')
  await phone.press('register')
  await phone.type('name', 'Anna')
  await phone.type('email', 'anna@home.test')
  await phone.type('password', 'green-apple-7')
  await phone.press('register')
  await phone.see('Tell us about your baby')
})
afterAll(() => app?.close())

const openLogIn = async () => {
  const phone = await app.newPhone()
  await phone.press('logIn')
  await phone.at('password').waitFor()
  return phone
}
const logIn = async (phone: Phone, email: string, password: string) => {
  await phone.type('email', email)
  await phone.type('password', password)
  await phone.press('logIn')
}

test('a log-in that is refused says why beside the field, and may be tried again', async () => {
  const phone = await openLogIn()
  const check = async (email: string, password: string, field: string, text: string) => {
    await logIn(phone, email, password)
    await expect.poll(() => phone.read(`${field}!error`)).toBe(text)
  }
  const { page } = phone
  await check(
    'anna@gmial.com',
    'x',
    'email',
    'This email address is invalid. Please enter an address like name@example.com',
  )
  await check('anna@home.test', '', 'password', 'The password is not correct')
  await page.context().setOffline(true)
  await check('anna@home.test', 'green-apple-7', 'password', 'Failed to connect to the server')
  await page.context().setOffline(false)
  await check('nobody@home.test', 'green-apple-7', 'password', 'The password is not correct')
  // what answers in the place of the server, such as the log-in page of a hotel's network
  await page.route('**/accounts:*', (route) => route.fulfill({ json: {} }))
  await check('anna@home.test', 'green-apple-7', 'password', 'Failed to connect to the server')
  await page.unroute('**/accounts:*')
  await logIn(phone, 'anna@home.test', 'green-apple-7')
  await phone.see('Tell us about your baby')
})

test('a forgotten password: the address goes along, and whoever runs the server without mails has the link', async () => {
  const phone = await openLogIn()
  await phone.type('email', 'anna@home.test')
  await phone.press('resetPassword')
  await phone.see('Send Reset Email')
  expect(await phone.at('email').inputValue()).toBe('anna@home.test')
  await phone.type('email', 'nobody@home.test')
  await phone.press('resetPassword')
  await expect.poll(() => phone.read('email!error')).toBe('No account exists for this email')
  await phone.type('email', 'anna@home.test')
  await phone.press('resetPassword')
  await phone.see('This server sends no emails. Ask whoever runs it for the link to a new password.', 'Try Again')
  expect(app.mails().filter(({ link }) => link.includes('mode=resetPassword'))).toHaveLength(1)
  await phone.press('restart')
  expect(await phone.at('email').inputValue()).toBe('anna@home.test')
})

test('a forgotten password on a server that sends mails leads to the mailbox', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'kuvi-mails-'))
  const mailServer = await startMailServer(folder)
  const sending = await openApp({ smtpUrl: mailServer.url })
  try {
    await seedNewcomer(sending.server.url, { name: 'Anna', email: 'anna@home.test' })
    const phone = await sending.newPhone()
    await phone.press('logIn')
    await phone.press('resetPassword')
    await phone.type('email', 'anna@home.test')
    await phone.press('resetPassword')
    await phone.see('Check your email to complete the process', 'Try Again')
    expect(readdirSync(folder)).toHaveLength(1)
  } finally {
    await sending.close()
    mailServer.close()
    rmSync(folder, { recursive: true })
  }
})

test('who may not sign up hears why', async () => {
  const phone = await app.newPhone()
  // what a proxy answers that closes the sign-up
  const closed = { status: 403, json: { error: { message: 'OPERATION_NOT_ALLOWED' } } }
  await phone.page.route('**/accounts:signUp*', (route) => route.fulfill(closed))
  await signUp(phone, 'Ben')
  await expect
    .poll(() => phone.read('password!error'))
    .toBe('This server takes no new accounts. Ask whoever runs it to let you sign up')
})

test('who comes back to the welcome slides sees the first, by day', async () => {
  const phone = await app.newPhone()
  await phone.press('carouselIndicator_4')
  const dot = (index: number) => phone.page.getByTestId(`carouselIndicator_${index}`)
  await expect.poll(() => dot(4).getAttribute('aria-selected')).toBe('true')
  await phone.press('next')
  await phone.see("I'm new to Kuvi")
  await phone.page.goBack()
  await expect.poll(() => dot(0).getAttribute('aria-selected')).toBe('true')
  await expect.poll(() => phone.page.getByTestId('carousel').evaluate((node) => node.scrollLeft)).toBe(0)
})

test('whose session has ended is asked to log in again, and finds what was entered offline', async () => {
  const seeded = await seedFamily({ url: app.server.url, email: 'ida@home.test', days: 0 })
  const phone = await app.newPhone()
  await phone.logIn(seeded.email)
  await phone.see('Mia')
  await phone.page.context().setOffline(true)
  await record(phone, 'note a')
  await changePassword(app.server.url, seeded.email, 'red-apple-8')
  await phone.page.context().setOffline(false)
  const again = 'Please log in again. Your entries are kept.'
  await phone.see('Log In', again)
  await phone.page.reload()
  await phone.see('Log In', again)
  await phone.page.goBack()
  await phone.see('Get Started')
  await phone.signIn(seeded.email, 'red-apple-8')
  await phone.see('Mia')
  await expect.poll(() => notes(phone)).toEqual(['note a'])

  // a log-out leaves nothing that could wait for anybody
  await phone.press('#tabAccount')
  await phone.tap('Settings')
  await phone.press('logOut')
  await phone.answer('Log Out')
  await phone.see('Get Started')
  await phone.page.reload()
  await phone.see('Get Started')
  await phone.page.waitForTimeout(1000)
  expect(await phone.page.getByText(again).count()).toBe(0)
})
