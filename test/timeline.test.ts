/** The History tab of a family with a year of records, of one with two babies, and of one that has just begun. */
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import type { TrackForm } from '../src/commons/types'
import { addDays, beginOfDay } from '../src/util/date'
import { format } from '../src/util/format'
import { accessibilityFaults } from './accessibility'
import { openApp, type Phone } from './browser'
import { record } from './diaper'
import { swipe } from './finger'
import { seedFamily } from './seed'

const nowDt = new Date()
const dayName = (ago: number) => format(addDays(nowDt, -ago), 'MMMM d')
const week = (newest: number) => [6, 5, 4, 3, 2, 1, 0].map((ago) => dayName(newest + ago))

let app: Awaited<ReturnType<typeof openApp>>
beforeAll(async () => {
  app = await openApp()
})
afterAll(() => app?.close())

async function logIn(email: string): Promise<Phone> {
  const phone = await app.newPhone()
  await phone.logIn(email)
  await phone.at('section_DIAPER').waitFor()
  return phone
}
const strip = ({ page }: Phone) => page.getByRole('group', { name: 'Days' })
/** What a screen reader is told of the columns that are wholly in sight, from left to right. */
const columns = (phone: Phone) =>
  strip(phone).evaluate((node) => {
    const frame = node.getBoundingClientRect()
    return [...node.querySelectorAll('[role="img"]')]
      .map((day) => ({ box: day.getBoundingClientRect(), text: day.getAttribute('aria-label') ?? '' }))
      .filter(({ box }) => box.left >= frame.left && box.right <= frame.right)
      .sort((a, b) => a.box.left - b.box.left)
      .map(({ text }) => text.replace(/\s/g, ' '))
  })
const titles = async (phone: Phone) => (await columns(phone)).map((text) => text.split(':')[0])
const button = ({ page }: Phone, name: string | RegExp) => page.getByRole('button', { name, exact: true })
const dayButton = (phone: Phone, ago: number) => button(phone, new RegExp(`^${dayName(ago)}( \\d{4})?$`))

async function share(phone: Phone) {
  await phone.press('historyMenu')
  await phone.press('shareHistory')
  const picture = phone.page.locator('img[src^="blob:"]').last()
  await picture.waitFor({ state: 'attached' })
  const seen = await picture.evaluate(async ({ src }: HTMLImageElement) => {
    const blob = await (await fetch(src)).blob()
    const bitmap = await createImageBitmap(blob)
    const canvas = new OffscreenCanvas(360, 600).getContext('2d')
    canvas?.drawImage(bitmap, 0, 0, 360, 600)
    const pixels = new Uint32Array(canvas?.getImageData(0, 0, 360, 600).data.buffer ?? new ArrayBuffer(0))
    // the colour of sleep in daylight
    const sleep = pixels.filter((pixel) => pixel === 0xfff0c6a0).length
    return { type: blob.type, ratio: bitmap.width / bitmap.height, hasPills: sleep > 1000 }
  })
  await phone.page.keyboard.press('Escape')
  await picture.waitFor({ state: 'detached' })
  return seen
}
const card = { type: 'image/png', ratio: 360 / 600, hasPills: true }

describe('a year', () => {
  let phone: Phone
  const toToday = async () => {
    await button(phone, format(nowDt, 'EEE, MMM d')).click()
    await expect.poll(() => titles(phone)).toEqual(week(0))
  }
  beforeAll(async () => {
    await seedFamily({ url: app.server.url, email: 'anna@year.test', nowDt })
    phone = await logIn('anna@year.test')
  })

  test('on a phone turned on its side, a day keeps a height at which it can be read', async () => {
    await phone.press('#tabHistory')
    await phone.page.setViewportSize({ width: 844, height: 390 })
    const height = async () =>
      (await phone.page.getByRole('img', { name: new RegExp(`^${dayName(0)}\\b`) }).boundingBox())?.height
    await expect.poll(height).toBeGreaterThan(290)
    const midnight = phone.page.getByText('12', { exact: true }).last()
    await phone.page.mouse.move(400, 300)
    await phone.page.mouse.wheel(0, 1000)
    await expect.poll(async () => (await midnight.boundingBox())?.y).toBeLessThan(340)
    await phone.page.setViewportSize({ width: 390, height: 844 })
  })

  test('opens on this week, and reaches back to the first day once that has arrived', async () => {
    await phone.press('#tabHistory')
    await expect.poll(() => titles(phone)).toEqual(week(0))
    // the first sync may still be bringing the older half of the week
    await expect.poll(async () => (await columns(phone))[0]).toMatch(/: Sleep 12:\d\d AM to .* Diaper 2:\d\d AM/)
    await expect.poll(() => phone.page.getByTestId('nowLine').count()).toBe(1)
    expect(await accessibilityFaults(phone.page)).toEqual([])
    expect(await phone.page.getByText('Preview').count()).toBe(0)
    await expect
      .poll(() => strip(phone).evaluate((node) => Math.round((7 * node.scrollWidth) / node.clientWidth)))
      .toBe(366)
  })

  test('offline, goes back by the caret, the keys, the mouse and a finger', async () => {
    const { page } = phone
    await page.evaluate(() => navigator.serviceWorker.ready)
    await page.context().setOffline(true)
    await button(phone, 'Previous').click()
    await expect.poll(() => titles(phone)).toEqual(week(7))
    for (const [key, newest] of [
      ['ArrowLeft', 8],
      ['PageUp', 15],
      ['ArrowRight', 14],
      ['Home', 359],
    ] as const) {
      await strip(phone).press(key)
      await expect.poll(() => titles(phone)).toEqual(week(newest))
    }
    await button(phone, 'Previous').waitFor({ state: 'detached' })
    // the browser drops a turn of the wheel during a glide, also in its last frames, when nothing moves any more
    const glide = await strip(phone).evaluateHandle((node) => ({
      ended: new Promise((resolve) => node.addEventListener('scrollend', () => node.scrollLeft === 0 && resolve(true))),
    }))
    await toToday()
    await glide.evaluate(({ ended }) => ended)

    // on a header, which a drag must not select
    await page.mouse.move(70, 160)
    await page.mouse.wheel(-90, 0)
    await expect.poll(() => titles(phone)).toEqual(week(2))
    await page.mouse.down()
    await page.mouse.move(70 + 152, 160, { steps: 5 })
    // a hand that has rested doesn't throw
    await page.waitForTimeout(100)
    await page.mouse.up()
    await expect.poll(() => titles(phone)).toEqual(week(5))
    expect(await page.getByTestId('dayPanel').count()).toBe(0)

    const session = await page.context().newCDPSession(page)
    await swipe(session, { x: 60, y: 500 }, { x: 280 })
    await expect
      .poll(() => titles(phone))
      .toSatisfy((now) => Array.from({ length: 20 }, (_, more) => String(week(9 + more))).includes(String(now)))
  })

  test('keeps its place when the window changes and while another tab shows', async () => {
    await toToday()
    await button(phone, 'Previous').click()
    await expect.poll(() => titles(phone)).toEqual(week(7))
    await phone.page.setViewportSize({ width: 360, height: 740 })
    await phone.press('#tabActivity')
    await phone.press('#tabHistory')
    await expect.poll(() => titles(phone)).toEqual(week(7))
    await toToday()
  })

  test.each([0, 68])('a change of width at the end of a glide leaves it on the days ahead (%i ms)', async (millis) => {
    await strip(phone).evaluate((node, millis) => {
      const narrow = () => {
        if (-node.scrollLeft < node.clientWidth * 0.96) return
        removeEventListener('scroll', narrow, true)
        document.body.style.width = '320px'
        // as on a busy phone, the toolkit's timer tells of the new width only after the glide
        const { setTimeout } = window
        const atItsEnd = (run: () => void) => addEventListener('scrollend', run, { capture: true, once: true })
        Object.assign(window, { setTimeout: atItsEnd })
        atItsEnd(() => Object.assign(window, { setTimeout }))
        // on one that stalls for so long, what is left of the glide comes when the strip already rests
        const stall = () => {
          const end = performance.now() + millis
          while (performance.now() < end);
        }
        node.addEventListener('scrollend', stall, { once: true })
      }
      addEventListener('scroll', narrow, true)
    }, millis)
    await button(phone, 'Previous').click()
    await phone.page.locator('body[style*="320px"]').waitFor()
    // it passes the right days on its way to wrong ones
    await phone.page.waitForTimeout(800)
    await expect.poll(() => titles(phone)).toEqual(week(7))
    await phone.page.evaluate(() => document.body.style.removeProperty('width'))
    await toToday()
  })

  test.each(['in sight', 'beneath another tab'])('so does one in the middle of a glide, %s', async (where) => {
    const { page } = phone
    await strip(phone).evaluate((node, isCovered) => {
      const narrow = () => {
        if (-node.scrollLeft < 1) return
        removeEventListener('scroll', narrow, true)
        if (isCovered) document.querySelector<HTMLElement>('[data-testid="#tabActivity"]')?.click()
        document.body.style.width = '320px'
      }
      // not sooner: the way back to today may still be ending
      addEventListener('click', () => addEventListener('scroll', narrow, true), { capture: true, once: true })
    }, where !== 'in sight')
    await button(phone, 'Previous').click()
    await page.locator('body[style*="320px"]').waitFor()
    await page.waitForTimeout(800)
    if (where !== 'in sight') await phone.press('#tabHistory')
    await expect.poll(() => titles(phone)).toEqual(week(7))
    await page.evaluate(() => document.body.style.removeProperty('width'))
    await toToday()
  })

  test('whoever goes on with Tab as soon as it rests sees the day that has the focus', async () => {
    const rest = strip(phone).evaluate((node) =>
      new Promise((resolve) => node.addEventListener('scrollend', resolve, { once: true })).then(() => true),
    )
    await strip(phone).press('PageUp')
    await rest
    await phone.page.keyboard.press('Tab')
    await phone.page.waitForTimeout(800)
    const focused = strip(phone).locator(':focus')
    const [frame, day] = [await strip(phone).boundingBox(), await focused.boundingBox()]
    expect(day?.x).toBeGreaterThanOrEqual(frame?.x ?? 0)
    expect((day?.x ?? 0) + (day?.width ?? 0)).toBeLessThanOrEqual((frame?.x ?? 0) + (frame?.width ?? 0))
    await strip(phone).press('End')
    await expect.poll(() => titles(phone)).toEqual(week(0))
  })

  test('a card of the home screen leads to its last day, wherever the tab was left', async () => {
    await strip(phone).press('Home')
    await expect.poll(() => titles(phone)).toEqual(week(359))
    await phone.press('#tabActivity')
    await phone
      .at('section_DIAPER')
      .getByText(/^Entries before/)
      .click()
    await expect.poll(() => phone.read('dayPanel')).toContain('Diaper 7')
    await expect.poll(() => titles(phone)).toEqual(week(1))
    await phone.page.keyboard.press('Escape')
    await toToday()
  })

  test('a picked day shows its sums and records, until Back or until it is scrolled away', async () => {
    await dayButton(phone, 1).click()
    await expect
      .poll(() => phone.read('dayPanel'))
      .toMatch(/Breastfeed 6 .* Diaper 7 .* Sleep 7 .* Timeline 12:\d\d AM/)
    // nothing to share while a day is open, and nobody to compare with
    expect(await phone.page.getByTestId('historyMenu').count()).toBe(0)
    expect(await accessibilityFaults(phone.page)).toEqual([])
    await phone.page.goBack()
    await phone.gone('dayPanel')
    await dayButton(phone, 1).click()
    await strip(phone).press('ArrowLeft')
    await expect.poll(() => titles(phone)).toEqual(week(1))
    await expect.poll(() => phone.page.getByTestId('dayPanel').count()).toBe(1)
    await strip(phone).press('ArrowLeft')
    await phone.gone('dayPanel')
    await toToday()
  })

  test('the filter narrows the columns, and is there after a reload', async () => {
    const onlySleep = async () =>
      (await columns(phone)).map((text) => text.includes('Sleep') && !text.includes('Diaper'))
    await phone.press('historyFilter')
    await phone.press('filter_SLEEP')
    expect(await accessibilityFaults(phone.page)).toEqual([])
    await button(phone, 'Apply').dblclick()
    await expect.poll(onlySleep).toEqual(Array(7).fill(true))
    await phone.page.reload()
    await phone.press('#tabHistory')
    await expect.poll(onlySleep).toEqual(Array(7).fill(true))
    expect(await phone.read('filterBadge')).toBe('1')
    await phone.press('historyFilter')
    await phone.press('filter_SLEEP')
    await button(phone, 'Apply').click()
    await expect.poll(onlySleep).toEqual(Array(7).fill(false))
  })

  test('the week is shared as a picture', async () => {
    expect(await share(phone)).toEqual(card)
    await phone.page.context().setOffline(false)
  })

  test('a link selects its day, however far back; one that names no day is ignored', async () => {
    await phone.open('child/history', { selectedDate: beginOfDay(addDays(nowDt, -200)).toISOString() })
    await expect.poll(() => titles(phone)).toEqual(week(200))
    await expect.poll(() => phone.read('dayPanel')).toContain('Diaper 7')
    for (const selectedDate of ["'; drop table trackz; --", '1999-01-01T00:00:00Z']) {
      await phone.open('child/history', { selectedDate })
      await expect.poll(() => titles(phone)).toEqual(week(0))
      expect(await phone.page.getByTestId('dayPanel').count()).toBe(0)
    }
    expect(phone.errors).toEqual([])
    await phone.page.close()
  })
})

test('two babies stand side by side at the same age, after a hint that comes once', async () => {
  await seedFamily({
    url: app.server.url,
    email: 'anna@two.test',
    days: 40,
    nowDt,
    sibling: { name: 'Noah', days: 10 },
  })
  const phone = await logIn('anna@two.test')
  await phone.press('#tabHistory')
  await phone.see('Compare baby history')
  await phone.press('#tabTrends')
  await phone.press('#tabHistory')
  expect(await phone.page.getByText('Got it').count()).toBe(0)
  await phone.press('historyMenu')
  await phone.press('compareBabyHistory')
  await phone.page.getByRole('switch', { name: 'Noah' }).click()
  await phone.press('sheetBackdrop')
  const ofAge = (age: number) => [`Noah, ${age} days, ${dayName(10 - age)}`, `Mia, ${age} days, ${dayName(40 - age)}`]
  await expect.poll(() => titles(phone)).toEqual([7, 8, 9, 10].flatMap(ofAge))
  await expect.poll(async () => (await columns(phone)).every((text) => text.includes('Diaper'))).toBe(true)

  // anywhere in the column
  await dayButton(phone, 32).click({ position: { x: 20, y: 400 } })
  await expect.poll(() => phone.read('dayPanel')).toMatch(/Diaper Mia 7 .* Noah 7 .*Sleep/)
  expect(await accessibilityFaults(phone.page)).toEqual([])
  await phone.page.keyboard.press('Escape')
  await phone.page.emulateMedia({ colorScheme: 'dark' })
  expect(await share(phone)).toEqual(card)

  await phone.open('child/history', {})
  await expect.poll(() => titles(phone)).toEqual([7, 8, 9, 10].flatMap(ofAge))
  expect(await phone.page.getByText('Got it').count()).toBe(0)
  await phone.press('historyMenu')
  await phone.press('compareBabyHistory')
  await phone.page.getByRole('switch', { name: 'Noah' }).click()
  await phone.press('sheetBackdrop')
  await expect.poll(async () => (await columns(phone)).length).toBe(7)
  expect(phone.errors).toEqual([])
  await phone.page.close()
})

test('an empty history says so, until the other caregiver records something', async () => {
  // growth isn't shown here
  const more = [{ trackTypeKey: 'GROW', beginDt: nowDt, tz: 'UTC' } as TrackForm]
  await seedFamily({
    url: app.server.url,
    email: 'anna@new.test',
    days: -1,
    nowDt,
    more,
    caregiver: { name: 'Ben', email: 'ben@new.test' },
  })
  const [anna, ben] = [await logIn('anna@new.test'), await logIn('ben@new.test')]
  await anna.press('#tabHistory')
  await anna.see('You don’t have any saved entries')
  await button(anna, 'Start tracking').click()
  await anna.see('Edit Activities')
  await anna.press('#tabHistory')
  await record(ben, 'note one')
  await expect
    .poll(() => columns(anna))
    .toEqual([
      ...week(0)
        .slice(0, 6)
        .map((day) => `${day}: No entries`),
      expect.stringMatching(/: Diaper \d+:\d\d [AP]M$/),
    ])
  await button(anna, 'Today').click()
  await record(ben, 'note two')
  await expect.poll(() => anna.read('dayPanel')).toContain('Diaper 2')
})
