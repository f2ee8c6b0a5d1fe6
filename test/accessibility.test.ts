/** The app with a keyboard or a screen reader. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import { accessibilityFaults } from './accessibility'
import { openApp, type Phone } from './browser'
import { card } from './editor'
import { seedFamily } from './seed'

/**
 * One app and one phone serve the whole file. The first test logs in, and the others go on from
 * the home screen, so each has to close what it opened and none of the later ones can run alone.
 */
let app: Awaited<ReturnType<typeof openApp>>
let phone: Phone
beforeAll(async () => {
  app = await openApp()
  await seedFamily({ url: app.server.url, email: 'anna@home.test', days: 1 })
  phone = await app.newPhone()
})
// `app` is still undefined if opening it failed.
afterAll(() => app?.close())

/**
 * Looked up within the card of its group, as other cards have a button with the same test id.
 */
const add = (group: string) => card(phone, group).getByTestId('add')

test('the way in, the home screen, its menu and a choice have no serious faults', async () => {
  // Waits for the text first, so that the check runs on the screen that is meant and not on the
  // one before. The text also names the screen if the check fails.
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
  // The next test needs the home screen uncovered.
  await phone.gone('sheetBackdrop')
})

test('a sheet takes the focus, holds it, and gives it back', async () => {
  const { keyboard } = phone.page
  const sheet = phone.page.getByRole('dialog', { name: 'Diaper' })
  // A locator is looked up anew at each use. `x.and(focused).waitFor()` therefore waits until x
  // itself has the focus.
  const focused = phone.page.locator(':focus')
  await add('DIAPER').press('Enter')
  await sheet.and(focused).waitFor()
  expect(await accessibilityFaults(phone.page)).toEqual([])
  for (let presses = 0; presses < 15; presses++) {
    await keyboard.press('Tab')
    // Whatever the sheet covers is hidden from screen readers, so a focus found inside a hidden
    // part would have escaped from the sheet.
    expect(await phone.page.locator('[aria-hidden="true"] :focus').count()).toBe(0)
  }
  await sheet.getByRole('checkbox', { name: 'wet' }).click()
  await sheet.getByRole('button', { name: 'Save' }).press('Enter')
  // Saving closes the sheet, and the focus returns to the button that opened it.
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
  // The choice has gone by now, so the focus can't return to the entry picked there and goes one
  // step further back.
  await add('FEED').and(focused).waitFor()
})

test('a page is said by its heading, and Back leads to where somebody was', async () => {
  const { keyboard } = phone.page
  const focused = phone.page.locator(':focus')
  // Only the start of the name is fixed, since more text may follow the title.
  const trend = phone.page.getByRole('button', { name: /^Total Diapers/ })
  await phone.press('#tabTrends')
  await trend.press('Enter')
  await phone.page.getByRole('region', { name: 'Total Diapers' }).and(focused).waitFor()
  expect(await accessibilityFaults(phone.page)).toEqual([])
  // Escape does the work of Back here, and the focus must land on the same trend that was opened.
  await keyboard.press('Escape')
  await trend.and(focused).waitFor()
  await phone.press('#tabActivity')

  // the choice that led there has gone with its menu
  await phone.press('menu')
  await phone.page.getByRole('menuitem', { name: /^Set Reminders/ }).click()
  await phone.page.getByRole('region', { name: 'Reminders' }).and(focused).waitFor()
  await keyboard.press('Escape')
  await phone.at('menu').and(focused).waitFor()
})

test('a list that opens within a sheet takes the focus, and gives it back', async () => {
  const { page } = phone
  const focused = page.locator(':focus')
  await add('MEDICAL').press('Enter')
  await phone.at('select_MEDICAL.MEDICINE').press('Enter')
  // Bound to the sheet, so a button of the same name in the list above it can't be taken for this
  // row.
  const row = page.getByRole('dialog', { name: 'Medical' }).getByRole('button', { name: /^Medication/ })
  await row.press('Enter')
  await page.getByRole('region', { name: 'Medications' }).and(focused).waitFor()
  // a screen reader hears nothing of what the sheet covers, also if a key has opened it
  expect(await heard()).not.toContain('Today’s summary')
  // The first Escape closes only the list and leads back to the row in the sheet. The second
  // closes the sheet and leads to the card's button, past the choice.
  await page.keyboard.press('Escape')
  await row.and(focused).waitFor()
  await page.keyboard.press('Escape')
  await add('MEDICAL').and(focused).waitFor()
})

test('the entries of a card say what they are; keys go on from a deleted one', async () => {
  const { page } = phone
  const rows = card(phone, 'FEED').getByTestId('item')
  await rows.first().waitFor()
  // For example `Breastfeed 9:05 AM 12m`, with or without `YD` before the time.
  expect(await heard()).toContainEqual(expect.stringMatching(/^Breastfeed (YD )?\d+:\d+ [AP]M \d+m$/))
  // Read before the deletion, because `rows.first()` afterwards means another row.
  const [first = '', next = ''] = await rows.allInnerTexts()
  await rows.first().press('Enter')
  await page.getByRole('button', { name: 'Delete' }).press('Enter')
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).press('Enter')
  // The row goes a moment after the key press, so this polls. It relies on the first two entries
  // having different texts.
  await expect.poll(() => rows.first().innerText()).not.toBe(first)
  await page.keyboard.press('Tab')
  // Tab must reach the entry that followed the deleted one, not start over elsewhere on the page.
  expect(await page.locator(':focus').innerText()).toBe(next)
})

test('an empty card leads to its button', async () => {
  await card(phone, 'ALBUM').getByTestId('head').press('Enter')
  await add('ALBUM').and(phone.page.locator(':focus')).waitFor()
})

/** The names of the buttons, as the browser tells them to a screen reader. */
async function heard(): Promise<string[]> {
  // Playwright offers these sessions only in Chromium browsers.
  const session = await phone.page.context().newCDPSession(phone.page)
  const { nodes } = await session.send('Accessibility.getFullAXTree')
  await session.detach()
  // Ignored nodes are those that the browser keeps from assistive technology, so a covered button
  // doesn't appear. Runs of white space, line breaks included, become one space, which lets the
  // tests match names that are laid out over several lines.
  return nodes
    .filter(({ ignored, role }) => !ignored && role?.value === 'button')
    .map(({ name }) => String(name?.value).replace(/\s+/g, ' '))
}
