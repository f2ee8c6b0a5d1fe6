/** The daily road without pointing: Tab, the arrows, Enter and Escape. */
import type { Locator } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openApp, type Phone } from './browser'
import { card } from './editor'

let app: Awaited<ReturnType<typeof openApp>>
let phone: Phone
// No family is seeded: the first test signs up by itself, and the second goes on with the account
// and child that it leaves behind.
beforeAll(async () => {
  app = await openApp()
  phone = await app.newPhone()
})
afterAll(() => app?.close())

/** Presses Tab until that control has the focus. One that Tab passes by is never found. */
async function tabTo(control: Locator): Promise<void> {
  const { keyboard } = phone.page
  await control.waitFor()
  const passed: string[] = []
  // The look comes before the press, so a control that already has the focus costs no Tab. The
  // limit ends the search when the focus goes round without meeting the control.
  for (let presses = 0; presses < 60; presses++) {
    // `and` asks for one element that is both the control and the focused one; a focused child
    // inside the control doesn't count.
    if (await control.and(phone.page.locator(':focus')).count()) return
    await keyboard.press('Tab')
    // Notes each stop by role and label, or by tag and the start of its text, so that a failure
    // shows the road that Tab really took.
    passed.push(
      await phone.page.evaluate(() => {
        const { activeElement: at } = document
        return `${at?.role ?? at?.tagName} ${at?.ariaLabel ?? at?.textContent?.slice(0, 30)}`
      }),
    )
  }
  throw new Error(`Tab doesn't reach ${control}, only:\n${passed.join('\n')}`)
}
async function enter(control: Locator): Promise<void> {
  await tabTo(control)
  await phone.page.keyboard.press('Enter')
}
/**
 * Takes the last in document order, since a sheet and the screen beneath it can both have a button
 * of that name.
 */
const named = (name: string | RegExp) => phone.page.getByRole('button', { name, exact: true }).last()
const at = (testID: string) => phone.at(testID)
async function type(testID: string, text: string) {
  // Typed keys go to whatever has the focus, so the field must have it first.
  await tabTo(at(testID))
  await phone.page.keyboard.type(text)
}

test('from sign-up to a stopped feed, a bottle in mL and a deleted entry', async () => {
  const { page } = phone
  const { keyboard } = page
  await enter(at('next'))
  await enter(at('register'))
  // Sends the form while it is still empty, which has to name the missing first name and mark its
  // field as invalid.
  await enter(at('register'))
  await phone.see('Your first name is required')
  await at('name').and(page.locator('[aria-invalid=true]')).waitFor()
  await type('name', 'Anna')
  await type('email', 'anna@home.test')
  await type('password', 'green-apple-7')
  await enter(at('register'))

  await phone.see('Tell us about your baby')
  await type('name_0', 'Mia')
  // Going on without a birth date must mark the date field. Only then is its editor opened, and
  // "Done" takes the date that it offers.
  await enter(at('next'))
  await at('birthDate_0!editor').and(page.locator('[aria-invalid=true]')).waitFor()
  await enter(at('birthDate_0!editor'))
  await enter(named('Done'))
  await enter(at('next'))
  await phone.see('What baby activities do you want to track?')
  await enter(at('next'))
  await phone.see('Do you want to track postpartum health for yourself?')
  await enter(at('skip'))
  await phone.see('Enable Notifications')
  await enter(at('skip'))
  await phone.see('Do you want to invite a caregiver for Mia?')
  await enter(at('skip'))
  await enter(at('continue'))

  // A locator is looked up anew at each use, so the same one serves again after the sheet has come
  // and gone.
  const add = card(phone, 'FEED').getByTestId('add')
  await enter(add)
  await enter(at('select_FEED.BREAST'))
  await enter(named('Start Left'))
  // Closing the sheet leaves the feed running. The card's "Timer" button then leads back to where
  // it can be stopped.
  await enter(named('Close'))
  await phone.gone('sheetHeader')
  await enter(named('Timer'))
  await enter(named('Stop Left'))
  await enter(named('Save'))
  await phone.gone('sheetHeader')

  await enter(add)
  await enter(at('select_FEED.BOTTLE'))
  await enter(at('bottleVolume!editor'))
  await keyboard.type('120')
  // Tab stops at a radio group just once, on the checked choice, and the arrows move within it.
  // Hence the search is for the checked unit.
  await tabTo(page.getByRole('radio', { name: 'fl oz', checked: true }))
  await keyboard.press('ArrowRight')
  await enter(named('Save'))
  await phone.gone('sheetHeader')
  // The number was typed while fl oz was chosen, and stays 120 when the unit changes. The dot in
  // the pattern allows any kind of space.
  await expect.poll(() => card(phone, 'FEED').innerText()).toMatch(/120.mL/)

  await enter(card(phone, 'FEED').getByTestId('head'))
  await enter(named('Delete'))
  // Looked up within the alert, because the sheet behind it has a "Delete" of its own.
  await enter(page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }))
  await phone.gone('sheetHeader')
  await expect.poll(() => card(phone, 'FEED').innerText()).not.toMatch(/120.mL/)
})

test('a unit is chosen within the field, and keys go on from there when its bar closes it', async () => {
  const { keyboard } = phone.page
  const focused = phone.page.locator(':focus')
  const weight = at('weight!editor')
  // Stands for whichever unit is checked at the time, so it still fits after the arrow has moved
  // the choice.
  const unit = phone.page.getByRole('radio', { checked: true })
  await enter(card(phone, 'GROW').getByTestId('add'))
  await enter(at('select_GROW'))
  await enter(weight)
  await keyboard.type('9')
  await enter(named('Clear'))
  // "Clear" was a button of the bar and ended the edit. Tab has to go on from the field, not from
  // the top of the page.
  await keyboard.press('Tab')
  await weight.and(focused).waitFor()

  await keyboard.press('Enter')
  await keyboard.type('7')
  await keyboard.press('Tab')
  await at('weight!oz').and(focused).waitFor()
  await keyboard.type('5')
  await tabTo(unit)
  await keyboard.press('ArrowRight')
  // kilograms have no ounces
  await at('weight').and(focused).waitFor()
  // The weight, unlike the bottle, is converted: 7 lb are 3.1751 kg and 5 oz are 0.1417 kg,
  // together 3.3169, shown as 3.317.
  expect(await weight.innerText()).toMatch(/3\.317\s*kg$/)

  // a press elsewhere ends the edit, as it does while the field itself has the focus
  await tabTo(unit)
  await at('height!editor').click()
  await at('height').and(focused).waitFor()
  // Leaving by pointer must neither drop the weight nor convert it a second time.
  expect(await weight.innerText()).toMatch(/3\.317\s*kg$/)
})
