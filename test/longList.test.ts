/** A list of which only a part exists at a time. */
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import type { TrackForm } from '../src/commons/types'
import { HOUR } from '../src/util/date'
import { Decimal } from '../src/util/decimal'
import { openApp, type Phone } from './browser'
import { swipe } from './finger'
import { seedFamily } from './seed'

const DOSES = 300
/**
 * The doses lie eight hours apart and are numbered from the newest: number 0 was 8 hours ago,
 * number 299 was 2400 hours, or 100 days, ago. A note repeats its ending up to six times, and not
 * at all where the number divides by seven.
 */
const doses = Array.from(
  { length: DOSES },
  (_, i): TrackForm => ({
    trackTypeKey: 'MEDICAL.MEDICINE',
    beginDt: new Date(Date.now() - (i + 1) * 8 * HOUR),
    medicinez: { 'Vitamin D': { dose: Decimal(1), doseUnitKey: 'ML' } },
    // rows of several heights
    note: `Dose ${i}${' with a spoon'.repeat(i % 7)}`,
    tz: 'UTC',
  }),
)

let app: Awaited<ReturnType<typeof openApp>>
let phone: Phone
beforeAll(async () => {
  app = await openApp()
  // Cuts off the slash at the end of the address.
  const url = app.address.slice(0, -1)
  const { childKey, email, familyKey } = await seedFamily({ url, email: 'anna@list.test', days: 0, more: doses })
  phone = await app.newPhone()
  await phone.logIn(email)
  await phone.open('child/history/medical', { childKey, familyKey, trackTypeKey: 'MEDICAL.MEDICINE' })
  await phone.see('Dose 0')
}, 120_000)
// `splice(0)` hands over the errors and empties the list, so a test answers only for its own.
afterEach(() => expect(phone.errors.splice(0)).toEqual([]))
afterAll(() => app?.close())

const rows = () => phone.page.locator('.ui-rows')
/**
 * What scrolls is the element two levels above the rows. `void` keeps the page from handing the
 * element itself back to the test.
 */
const scrollTo = (top: number) =>
  rows().evaluate((node, top) => void Object.assign(node.parentElement?.parentElement ?? {}, { scrollTop: top }), top)
/** The numbers of the doses in sight, the date at the upper edge, and whether rows reach from edge to edge. */
const sight = () =>
  rows().evaluate((node) => {
    const { top = 0, bottom = 0 } = node.parentElement?.parentElement?.getBoundingClientRect() ?? {}
    // A row counts as soon as any part of it lies between the edges, so the first and last may be
    // cut off.
    const dosez = [...node.querySelectorAll('[data-testid="trackRow"]')]
      .filter((row) => row.getBoundingClientRect().bottom > top && row.getBoundingClientRect().top < bottom)
      .map((row) => Number(row.textContent.match(/Dose (\d+)/)?.[1]))
    // Looks just inside both edges for the element that is really drawn there. If either point
    // isn't within a row, the list shows a gap.
    const [upper, lower] = [top + 1, bottom - 2].map((y) => document.elementFromPoint(100, y))
    const isFilled = [upper, lower].every((at) => at?.closest('[data-row]'))
    return { dosez, date: upper?.querySelector('[role="heading"]')?.textContent ?? upper?.textContent, isFilled }
  })

test('a thumb scrolls it without pressing the row that it began on, and the next tap presses', async () => {
  // `scrollend` doesn't bubble up from an element, so the window listens in the capture phase. The
  // mark on the body stays, and can be awaited even if the scrolling ended earlier.
  const noteRest = () => addEventListener('scrollend', () => document.body.toggleAttribute('data-rests', true), true)
  await phone.page.evaluate(noteRest)
  await swipe(await phone.page.context().newCDPSession(phone.page), { x: 195, y: 700 }, { y: -400 })
  // a tap before that would only stop it
  await phone.page.locator('[data-rests]').waitFor()
  await expect.poll(sight).toSatisfy(({ dosez, isFilled }) => isFilled && dosez[0] > 0)
  expect(await phone.page.locator('[data-pressed], [role="dialog"]').count()).toBe(0)
  // 14 divides by seven, so this note is exactly "Dose 14" without an ending, as the pattern
  // requires.
  await phone.page.getByText(/^Dose 14$/).tap()
  await phone.page.getByRole('dialog').getByRole('button', { exact: true, name: 'Save' }).click()
  await phone.page.getByRole('dialog').waitFor({ state: 'detached' })
})

test('it reaches its oldest entry, and a jump back finds the same rows in the same place, under their date', async () => {
  // The browser limits the jump to the end of the list as it is then. Each round jumps again, and
  // so follows an end that moves further down.
  await expect
    .poll(() => scrollTo(1e6).then(sight), { interval: 20, timeout: 60_000 })
    .toSatisfy(({ dosez }) => dosez.includes(DOSES - 1))
  // Even at the far end, fewer than 150 of the 300 rows may be in the document.
  expect(await phone.page.getByTestId('trackRow').count()).toBeLessThan(DOSES / 2)

  const seen = []
  // The detour to the top makes the list draw other rows. The last look must then equal the first
  // in numbers, date and filling, so the same offset still means the same place.
  for (const top of [10_000, 0, 10_000]) {
    await scrollTo(top)
    await expect.poll(sight).toMatchObject({ isFilled: true, date: expect.stringMatching(/^\w+ \d+, \d{4}$/) })
    seen.push(await sight())
  }
  expect(seen[1]?.dosez.slice(0, 3)).toEqual([0, 1, 2])
  expect(seen[2]).toEqual(seen[0])
})
