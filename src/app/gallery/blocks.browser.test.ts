/*
 * Drives the blocks of editors in a real browser, by touch and keyboard. One page is opened for
 * the whole file and never reloaded, so the tests run in order on shared state, and each must
 * leave its block fit for the next. Most expectations poll, because the page redraws a little
 * after an action. The last test looks at what the gallery gathered as complaints along the way.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openGallery } from './testing/openGallery'

let gallery: Awaited<ReturnType<typeof openGallery>>
let page: Page
beforeAll(async () => {
  gallery = await openGallery()
  // Playwright refuses tap() in a context without touch.
  page = await gallery.open('', { hasTouch: true })
  await page.getByText('Blocks of editors').tap()
})
// The optional call keeps a failed opening from being followed by a second error here.
afterAll(() => gallery?.close())

/**
 * A function, like the helpers below, because page is not assigned until beforeAll has run.
 */
const bar = () => page.locator('.ui-bar')
/** Keys go nowhere until the field has the focus, which comes a moment after the press. */
const expectFocus = (name: string) =>
  expect.poll(() => page.evaluate(() => document.activeElement?.getAttribute('data-testid'))).toBe(name)
const row = (name: string) => page.getByTestId(`${name}!editor`)
/**
 * Line breaks between label and value become single spaces, so the whole row can be compared as
 * one text such as 'Weight 7 kg'.
 */
const textOf = async (name: string) => (await row(name).first().innerText()).replace(/\s+/g, ' ')

test('a name is found, added, and stays until the list is reset', async () => {
  const foods = page.getByTestId('foods')
  const search = foods.getByTestId('search')
  // Compares only as many leading lines as are given, so the rest of the list may change freely.
  // The text in the search input is not part of innerText.
  const expectLines = (...lines: string[]) =>
    expect.poll(async () => (await foods.innerText()).split('\n').slice(0, lines.length)).toEqual(lines)
  await search.tap()
  await search.pressSequentially('ban')
  await expectLines('Cancel', 'Add “ban”', 'Banana', 'Fruit')
  await foods.getByTestId('search!clear').tap()
  // The surplus spaces are on purpose: the offer must read 'Kale soup', trimmed and with single
  // spaces inside.
  await search.pressSequentially('  Kale   soup ')
  await foods.getByText('Add “Kale soup”').tap()
  // the search is over, and the new name selected
  await expectLines('Just Added', 'Grandma’s stew', 'Kale soup', 'Recently Given')
  expect(await search.inputValue()).toBe('')
  const kale = foods.getByRole('checkbox', { name: 'Kale soup' })
  await expect.poll(() => kale.getAttribute('aria-checked')).toBe('true')
  await kale.tap()
  // The row has to be still there to answer 'false', so this also shows that unticking a new name
  // does not remove it at once.
  await expect.poll(() => kale.getAttribute('aria-checked')).toBe('false')

  // without the keyboard, the text still reads as a search and not as a name that was added
  await search.tap()
  await search.pressSequentially('plum')
  await bar().getByText('Done').tap()
  await expectLines('Cancel', 'Add “plum”')
  await foods.getByText('Cancel').tap()
  await expectLines('Just Added')
  expect(await search.inputValue()).toBe('')
})

test('Enter adds a name once, and not while it is being composed', async () => {
  const foods = page.getByTestId('foods')
  const search = foods.getByTestId('search')
  const isChecked = (name: string) => foods.getByRole('checkbox', { checked: true, exact: true, name }).count()
  // Composition cannot be produced with ordinary key presses, so it goes through the DevTools
  // protocol, which Playwright offers for Chromium only.
  const keyboard = await page.context().newCDPSession(page)
  await search.tap()
  await keyboard.send('Input.imeSetComposition', { text: 'もち', selectionStart: 2, selectionEnd: 2 })
  // Pressed in the middle of the composition, where it must not add anything; the insert that
  // follows then replaces もち with 餅.
  await page.keyboard.press('Enter')
  await keyboard.send('Input.insertText', { text: '餅' })
  expect(await search.inputValue()).toBe('餅')
  // The second round has a trailing space and means the same name. The count must stay 1: neither
  // a second row nor an unticked one.
  for (const name of ['餅', '餅 ']) {
    await search.fill(name)
    await page.keyboard.press('Enter')
    await expect.poll(() => search.inputValue()).toBe('')
    await expect.poll(() => isChecked('餅')).toBe(1)
  }
  expect(await foods.getByText('もち').count()).toBe(0)
})

test('of a single choice another name takes the place, the same one none', async () => {
  const formulas = page.getByTestId('formulas')
  const search = formulas.getByTestId('search')
  const expectChecked = (...names: string[]) =>
    expect
      .poll(() =>
        formulas
          .getByRole('checkbox', { checked: true })
          .evaluateAll((rows: Element[]) => rows.map((each) => each.getAttribute('aria-label'))),
      )
      .toEqual(names)
  // Ends with the search open again on 'nan', so the rows to be checked are in view; the caller
  // has to cancel it. The exact match keeps 'Nan' from also hitting 'Nan Pro'.
  const pick = async (name: string) => {
    await search.tap()
    await search.pressSequentially('nan')
    await formulas.getByRole('checkbox', { exact: true, name }).tap()
    await search.tap()
    await search.pressSequentially('nan')
  }
  await pick('Nan')
  await expectChecked('Nan')
  await formulas.getByText('Cancel').tap()
  await search.fill('nan')
  // Enter on 'nan' has to leave 'Nan' chosen in spite of the small letter. Picking 'Nan' once more
  // then takes the choice away; had 'nan' become a name of its own, 'Nan' would end up ticked
  // instead.
  await search.press('Enter')
  await pick('Nan')
  await expectChecked()
  await formulas.getByText('Cancel').tap()
})

test('an amount keeps its number when its unit is changed, and can be cleared', async () => {
  await row('weight').tap()
  await expectFocus('weight')
  await page.keyboard.type('7')
  // The unit is tapped after the 7 is typed, and the row must then read 7 kg: the number is kept,
  // not converted.
  await bar().getByText('kg').tap()
  await expect.poll(() => textOf('weight')).toContain('kg')
  await bar().getByText('Done').tap()
  await expect.poll(() => textOf('weight')).toBe('Weight 7 kg')
  await row('weight').tap()
  await bar().getByText('Clear').tap()
  await expect.poll(() => textOf('weight')).toBe('Weight Add')
})

test('typing the time of pumping leaves the picker of the same field closed', async () => {
  await page.getByTestId('breastLeftDuration!minutes').focus()
  await page.keyboard.type('20')
  // Checked at once, without polling. The count of 2 further down proves that the same locator
  // does find the picker when it is open.
  expect(await page.getByRole('combobox').count()).toBe(0)
  await page.getByRole('button', { name: 'Done Timer' }).tap()
  await expect.poll(() => textOf('totalDuration')).toBe('Total Time 20m')
  await row('totalDuration').tap()
  await expect.poll(() => page.getByRole('combobox').count()).toBe(2)
  await row('totalDuration').tap()
})

test('a typed sleep ends now; a start runs on from its length', async () => {
  await page.getByTestId('duration!minutes').focus()
  await page.keyboard.type('10')
  await page.getByRole('button', { name: 'Done Total Time' }).tap()
  // Takes the minutes from a clock time, '05' from '3:05'; without a time it gives undefined, and
  // the sum below becomes NaN, so polling goes on.
  const time = async (name: string) => (await textOf(name)).match(/\d+:(\d+)/)?.[1]
  // Adding 60 before the remainder covers a span across the full hour: from 2:55 to 3:05 is 5 - 55
  // + 60 = 10.
  await expect.poll(async () => (Number(await time('endDt')) - Number(await time('beginDt')) + 60) % 60).toBe(10)
  await page.getByTestId('duration!startStop').tap()
  // A running sleep has no end, so the row offers 'Add' again while the ten typed minutes stay on
  // the timer.
  await expect.poll(() => textOf('endDt')).toMatch(/ Add$/)
  expect((await page.getByTestId('duration!minutes').inputValue()).trim()).toBe('10')
})

test('nothing reaches beyond a narrow screen', async () => {
  await page.setViewportSize({ width: 360, height: 844 })
  // Collects the texts of the elements whose right edge lies past the window, so a failure names
  // them. Half a pixel is allowed for fractional layout, and hidden subtrees are passed over.
  const beyond = await page
    .getByTestId('screenScrollView')
    .evaluate((screen) =>
      [...screen.querySelectorAll('*')]
        .filter((node) => !node.closest('[aria-hidden=true]') && node.getBoundingClientRect().right > innerWidth + 0.5)
        .map((node) => node.textContent),
    )
  expect(beyond).toEqual([])
})

// Has to stay last, since it judges what has been gathered up to this point.
test('nothing complained', () => expect(gallery.complaints).toEqual([]))
