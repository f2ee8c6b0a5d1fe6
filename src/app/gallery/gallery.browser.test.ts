import type { Locator, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openGallery } from './testing/openGallery'

let gallery: Awaited<ReturnType<typeof openGallery>>
let page: Page
beforeAll(async () => {
  gallery = await openGallery()
  page = await gallery.open('', { hasTouch: true })
})
afterAll(() => gallery?.close())

const row = (name: string) => page.getByTestId(`${name}!editor`)
/** Keys go nowhere until the field has the focus, which comes a moment after the press. */
const expectFocus = (name: string | null) =>
  expect.poll(() => page.evaluate(() => document.activeElement?.getAttribute('data-testid'))).toBe(name)
const bar = () => page.locator('.ui-bar')

test('a field opens below its row and closes again, by press and by key', async () => {
  const input = page.getByText('The input opens here')
  const state = async () => [await input.isVisible(), await row('duration').getAttribute('aria-expanded')]
  await row('duration').tap()
  await expect.poll(state).toEqual([true, 'true'])
  expect(await row('duration').innerText()).toBe('Duration\nDone')
  await row('duration').focus()
  await page.keyboard.press('Enter')
  await expect.poll(state).toEqual([false, 'false'])
})

test('a press on the input in a row leaves the field open, one on its label closes it', async () => {
  await row('amount').click()
  await row('amount').getByText('Input').click()
  await expect.poll(() => row('amount').getByText('Input').isVisible()).toBe(true)
  await row('amount').getByText('Amount').click()
  await expect.poll(() => row('amount').getByText('Input').isVisible()).toBe(false)
})

test('switches, circles and segments say what they are and change by key', async () => {
  const expectChecked = (control: Locator, isChecked: boolean) =>
    expect.poll(() => control.getAttribute('aria-checked')).toBe(String(isChecked))
  const reminder = page.getByRole('switch', { name: 'Reminder' })
  await reminder.press(' ')
  await expectChecked(reminder, false)
  await reminder.tap()
  await expectChecked(reminder, true)

  const pear = page.getByRole('checkbox', { name: 'Pear' })
  await pear.press(' ')
  await expectChecked(pear, true)

  const side = page.getByRole('radiogroup', { name: 'Side' })
  const right = side.getByRole('radio', { name: 'Right' })
  await right.press(' ')
  await expectChecked(right, true)
  await expectChecked(side.getByRole('radio', { name: 'Left' }), false)
  // a press on the chosen one clears
  await right.tap()
  await expectChecked(right, false)
})

test('a dropdown shows the chosen value in its row', async () => {
  await row('unit').tap()
  await page.getByRole('combobox', { name: 'Unit' }).selectOption({ label: 'Fluid ounces' })
  await row('unit').tap()
  await expect.poll(() => row('unit').innerText()).toBe('Unit\nFluid ounces')
})

test('the focus and the open field go together, one text field after another', async () => {
  await page.getByLabel('Name', { exact: true }).tap()
  await expectFocus('name')
  await page.keyboard.type('Ada')
  await expect.poll(() => bar().innerText()).toBe('Done')
  await page.getByLabel('Email').tap()
  await expectFocus('email')
  await page.keyboard.type('ada')
  for (const part of ['@', 'kuvi', '.com']) await bar().getByText(part, { exact: true }).tap()
  await expect.poll(() => page.getByLabel('Email').inputValue()).toBe('ada@kuvi.com')
  await expectFocus('email')
  await bar().getByText('Done').tap()
  await expectFocus(null)
  await expect.poll(() => bar().innerText()).toBe('')
})

test('a row opens into a text field in place; its bar changes the unit while the field keeps the focus', async () => {
  const pounds = bar().getByRole('radio', { name: 'lb', exact: true })
  await row('weight').tap()
  await expectFocus('weight')
  await page.keyboard.press('End')
  await page.keyboard.type('5')
  await pounds.tap()
  await expect.poll(() => pounds.getAttribute('aria-checked')).toBe('true')
  await expectFocus('weight')
  await page.keyboard.press('Shift+Tab')
  await expect.poll(() => row('weight').innerText()).toBe('Weight\n3.45')
  await row('weight').tap()
  await bar().getByText('Clear').tap()
  await bar().getByText('Done').tap()
  await expect.poll(() => row('weight').innerText()).toBe('Weight\nAdd')
})

test('the same message shows twice when it is sent twice', async () => {
  const message = page.getByText('Invitation Sent')
  for (const time of ['first', 'second']) {
    await page.getByText('Show a message').tap()
    await message.waitFor()
    if (time === 'first') await message.waitFor({ state: 'detached' })
  }
})

test('what lies off the screen is drawn as a picture and goes again', async () => {
  await page.getByText('Draw a picture').tap()
  const picture = page.getByRole('img', { name: 'The picture' })
  await picture.waitFor()
  expect(
    await picture.evaluate((node: HTMLImageElement) =>
      node.decode().then(() => node.naturalWidth / node.naturalHeight),
    ),
  ).toBeCloseTo(1.8, 1)
  await expect.poll(() => page.getByText('Drawn beside the screen').count()).toBe(0)
})

for (const width of [360, 390])
  test(`nothing reaches beyond a screen of ${width} points`, async () => {
    const narrow = await gallery.open('?dark', { viewport: { width, height: 844 } })
    const beyond = await narrow
      .getByTestId('screenScrollView')
      .evaluate((screen) =>
        [...screen.querySelectorAll('*')]
          .filter(
            (node) => !node.closest('[aria-hidden=true]') && node.getBoundingClientRect().right > innerWidth + 0.5,
          )
          .map((node) => node.textContent),
      )
    expect(beyond).toEqual([])
  })

test('all of it without a complaint', () => expect(gallery.complaints).toEqual([]))
