/** The built app on the hosted functions, from an empty project on. */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { safetyHeaders } from '../server/http/headers'
import { sitePath } from '../src/commons/sitePath'
import { DAY, HOUR } from '../src/util/date'
import { openApp, type Phone } from '../test/browser'
import { fillIn, notes, save } from '../test/diaper'
import { card } from '../test/editor'
import { invite, signUp, tellBaby } from '../test/signUp'
import { pickPhoto } from '../test/tour/stops'
import { hosting } from './firebase.json'

let aheadMs = 0
let app: Awaited<ReturnType<typeof openApp>>
let anna: Phone
let ben: Phone
beforeAll(async () => {
  app = await openApp({ now: () => Date.now() + aheadMs })
  anna = await app.newPhone({ permissions: ['notifications'] })
  ben = await app.newPhone()
})
afterAll(() => app?.close())

test('a parent signs up and invites, and the caregiver joins', async () => {
  await signUp(anna, 'Anna')
  await tellBaby(anna, 'Mia', new Date(Date.now() - 30 * DAY))
  await anna.see('What baby activities do you want to track?')
  await anna.press('next')
  await anna.press('skip')
  await invite(anna, 'Ben')
  await anna.press('continue')
  await anna.see('Mia')
  await expect.poll(() => app.mails().map(({ to }) => to)).toContain('ben@home.test')

  await signUp(ben, 'Ben', 'registerJoin')
  await ben.press('skip')
  await ben.press('continue')
  await ben.press('#tabAccount')
  await ben.tap('Family')
  await ben.see('Anna')
  await ben.page.goBack()
  await ben.press('#tabActivity')
})

test('what is saved reaches the other phone, with its photo', async () => {
  await fillIn(anna, 'note a')
  await anna.tap('Add Photo')
  await pickPhoto(anna)
  await anna.page.getByLabel('Saving photo').waitFor({ state: 'detached' })
  await save(anna)
  await expect.poll(() => notes(ben)).toEqual(['note a'])
  await card(ben, 'DIAPER').getByText('note a').click()
  const photo = ben.page.getByRole('dialog').locator('img')
  await expect.poll(() => photo.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(512)
})

test('a reminder rings while the app is closed', async () => {
  const { page } = anna
  await anna.tap('Menu')
  await page.getByText('Set Reminders').click()
  await anna.tap('One-time Reminder')
  await page.getByRole('checkbox', { name: 'Diaper' }).click()
  const taken = page.waitForResponse((answer) => answer.url().endsWith('/push/schedule') && answer.ok())
  await anna.tap('Set')
  await taken
  await page.close()
  const { messages } = app.mailboxOf(page.context())
  await app.server.reminders.sendDue()
  expect(messages).toEqual([])
  aheadMs = 2 * HOUR + 10_000
  await app.server.reminders.sendDue()
  expect(messages.map(({ notification }) => notification.body)).toEqual(['⏰ Diaper Reminder'])
  expect([...anna.errors, ...ben.errors]).toEqual([])
})

test('the hosting sends the headers of our server, and has its pages', async () => {
  const sent = hosting.headers[0]?.headers.map(({ key, value }) => [key, value])
  expect(Object.fromEntries(sent ?? [])).toMatchObject(safetyHeaders('https://app.test'))
  for (const path of Object.values(sitePath)) {
    const page = await (await fetch(new URL(path, app.address))).text()
    // the app itself would be the answer to an address that no function has
    expect(page).toContain('<h1>')
  }
})
