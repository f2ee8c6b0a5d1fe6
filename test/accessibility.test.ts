/** The app with a keyboard or a screen reader. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import { accessibilityFaults } from './accessibility'
import { openApp, type Phone } from './browser'
import { card } from './editor'
import { seedFamily } from './seed'

let app: Awaited<ReturnType<typeof openApp>>
let phone: Phone
beforeAll(async () => {
  app = await openApp()
  await seedFamily({ url: app.server.url, email: 'anna@home.test', days: 1 })
  phone = await app.newPhone()
})
afterAll(() => app?.close())

const add = (group: string) => card(phone, group).getByTestId('add')

test('the way in, the home screen, its menu and a choice have no serious faults', async () => {
  const check = async (text: string) => {
    await phone.see(text)
    expect(await accessibilityFaults(phone.page), text).toEqual([])
  }
  await check('Get Started')
  await phone.logIn('anna@home.test')
  await check('Last change')
  await phone.press('menu')
  await check('Set Reminders')
  await phone.page.keyboard.press('Escape')
  await add('FEED').click()
  await check('Bottle Feed')
  await phone.page.keyboard.press('Escape')
  await phone.gone('sheetBackdrop')
})

test('a sheet takes the focus, holds it, and gives it back', async () => {
  const { keyboard } = phone.page
  const sheet = phone.page.getByRole('dialog', { name: 'Diaper' })
  const focused = phone.page.locator(':focus')
  await add('DIAPER').press('Enter')
  await sheet.and(focused).waitFor()
  expect(await accessibilityFaults(phone.page)).toEqual([])
  for (let presses = 0; presses < 15; presses++) {
    await keyboard.press('Tab')
    expect(await phone.page.locator('[aria-hidden="true"] :focus').count()).toBe(0)
  }
  await sheet.getByRole('checkbox', { name: 'wet' }).click()
  await sheet.getByRole('button', { name: 'Save' }).press('Enter')
  await add('DIAPER').and(focused).waitFor()
})

test('an editor that a choice led to gives the focus to what opened the choice', async () => {
  const { page } = phone
  const focused = page.locator(':focus')
  await add('FEED').press('Enter')
  await page.getByRole('dialog', { name: 'Choose' }).and(focused).waitFor()
  await phone.at('select_FEED.BOTTLE').press('Enter')
  await page.getByRole('dialog', { name: 'Bottle Feed' }).and(focused).waitFor()
  await page.getByRole('button', { name: 'Save', disabled: false }).waitFor()
  await page.keyboard.press('Escape')
  await add('FEED').and(focused).waitFor()
})
