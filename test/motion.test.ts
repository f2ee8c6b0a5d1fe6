/** How screens come and go: moved by the browser, and never in the way of the next press. */
import type { Locator } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { openApp, type Phone } from './browser'
import { card } from './editor'
import { seedFamily } from './seed'

let app: Awaited<ReturnType<typeof openApp>>
let phone: Phone
beforeAll(async () => {
  app = await openApp()
  await seedFamily({ url: app.server.url, email: 'anna@home.test', days: 1 })
  phone = await newPhone()
})
afterEach(() => expect(phone.errors.splice(0)).toEqual([]))
afterAll(() => app?.close())

/**
 * The `phone` in here is a new one and hides the shared variable; the last test uses this to get a
 * second phone beside it.
 */
async function newPhone(options?: Parameters<typeof app.newPhone>[0]) {
  const phone = await app.newPhone(options)
  await phone.logIn('anna@home.test')
  await card(phone, 'DIAPER').waitFor()
  return phone
}

/**
 * Bound to the shared phone. A test with a phone of its own has to look up the button there.
 */
const add = () => card(phone, 'DIAPER').getByTestId('add')
const SHEET = '[role="dialog"]'
const PAGE = '[aria-label="Go back"]'
const back = () => phone.page.keyboard.press('Escape')

/**
 * From the first frame after a press: how far right or down that part of a screen is seen at the begin, in the middle and at the end
 * of its way. It asks the animation itself, so a busy machine that draws few frames changes nothing.
 */
async function wayOf(part: string, press: () => Promise<unknown>): Promise<number[]> {
  // Not awaited yet: the page has to be watching before the press, or the first frames could be
  // missed.
  const way = phone.page.evaluate(
    (part) =>
      new Promise<number[]>((resolve) => {
        const look = () => {
          // Animations without duration have no way to measure and are left out.
          const moving = document.getAnimations().filter(({ effect }) => effect?.getComputedTiming().duration !== 0)
          const seen = [...document.querySelectorAll(part)].at(-1)
          // Looks again at each frame until both the part and a moving animation are there.
          if (!seen || moving.length === 0) return requestAnimationFrame(look)
          const at = (share: number) => {
            // Sets all running animations to the same share of their time. The last look is at
            // 0.999, because at its full duration an animation would be finished and might no
            // longer hold the part in place.
            for (const each of moving) each.currentTime = share * Number(each.effect?.getComputedTiming().duration)
            const { left, top } = seen.getBoundingClientRect()
            // A sheet moves only in `top` and a page only in `left`, so the sum follows either of
            // them.
            return Math.round(left + top)
          }
          resolve([at(0), at(0.5), at(0.999)])
        }
        requestAnimationFrame(look)
      }),
    part,
  )
  await Promise.all([way, press()])
  return way
}

test('a sheet comes from below and a page from the side, and they leave the same way', async () => {
  const settings = phone.page.getByText('Settings', { exact: true })
  const check = async (part: string, control: Locator, screen: number) => {
    const [away = 0, near = 0, there = 0] = await wayOf(part, () => control.click())
    // The way must be nearly the whole screen: more than 839 of 844 pixels for the sheet, more
    // than 385 of 390 for the page.
    expect(away - there).toBeGreaterThan(screen - 5)
    expect(near).toBeGreaterThan(there)
    expect(near).toBeLessThan(away)
    // The way in must be over, or the next measurement would catch it instead of the way out.
    await expect.poll(() => phone.page.evaluate(() => document.getAnimations().length)).toBe(0)
    const [begin = 0, middle = 0, end = 0] = await wayOf(part, back)
    expect(Math.abs(begin - there)).toBeLessThan(5)
    expect(middle).toBeGreaterThan(begin)
    expect(end).toBeGreaterThan(middle)
    await phone.page.locator(part).waitFor({ state: 'detached' })
  }
  await check(SHEET, add(), 844)
  await phone.press('#tabAccount')
  await check(PAGE, settings, 390)
  await phone.press('#tabActivity')
})

/** Has each animation of that page dropped, and notes how long it was to take. */
const dropAnimations = ({ page }: Phone, how: 'cancel' | 'pause') =>
  page.evaluate((how) => {
    const { animate } = Element.prototype
    const millis: unknown[] = []
    // A plain function, since it needs the element as its `this`. The real animation is still
    // made, so its duration can be noted before it is dropped.
    Element.prototype.animate = function (...given) {
      const animation = animate.apply(this, given)
      millis.push(animation.effect?.getComputedTiming().duration)
      // A cancelled animation never reports a normal finish, and a paused one stays unfinished.
      // Code that waits for the end would hang in either case.
      animation[how]()
      return animation
    }
    Object.assign(window, { millis })
  }, how)
/**
 * Reads and empties the list that `dropAnimations` has put on the window, so that one must have
 * run on the same page before.
 */
const durations = ({ page }: Phone) => page.evaluate(() => (window as unknown as { millis: number[] }).millis.splice(0))

test.each(['cancel', 'pause'] as const)('nothing depends on the animation: %s', async (how) => {
  const { page } = phone
  // A reload brings back the browser's own `animate`, so the second round doesn't wrap the first.
  // The patch must therefore follow it.
  await page.reload()
  await add().waitFor()
  await dropAnimations(phone, how)
  await add().click()
  // still on its way in
  await back()
  await add().click()
  await page.getByRole('checkbox', { name: 'wet' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Save' }).click()
  // still on its way out
  await phone.press('#tabAccount')
  await page.getByText('Settings', { exact: true }).click()
  await page.getByRole('heading', { name: 'Settings' }).waitFor()
  await back()
  await phone.press('#tabActivity')
  await page.locator(SHEET).waitFor({ state: 'detached' })
  await page.locator(PAGE).waitFor({ state: 'detached' })
  // A trial checks that the button can be clicked, without clicking. A layer left over it would
  // make this fail.
  await add().click({ trial: true })
})

test('a key right after a press goes to the sheet, not to the button beneath', async () => {
  await phone.page.reload()
  await add().focus()
  // both before the next frame, in which the sheet takes the focus
  const clicks = await add().evaluate((button) => {
    let clicks = 0
    button.addEventListener('click', () => clicks++)
    const press = () => {
      for (const type of ['keydown', 'keyup']) {
        const key = new KeyboardEvent(type, { bubbles: true, cancelable: true, key: 'Enter' })
        // Keys dispatched by script don't click anything by themselves, so the click is made here,
        // on whatever has the focus. `dispatchEvent` gives false when a listener has prevented the
        // default, and then there is no click.
        if (document.activeElement?.dispatchEvent(key) && type === 'keydown')
          (document.activeElement as HTMLElement).click()
      }
    }
    press()
    return new Promise<number>((resolve) =>
      queueMicrotask(() => {
        press()
        resolve(clicks)
      }),
    )
  })
  expect(clicks).toBe(1)
  await phone.page.locator(SHEET).waitFor()
  await back()
  await phone.page.locator(SHEET).waitFor({ state: 'detached' })
})

test('Back while a saved entry’s sheet still slides away doesn’t leave the app', async () => {
  await add().click()
  await phone.press('wet')
  await phone.page.evaluate((sheet) => {
    // The sheet within something inert is the one on its way out. The loop starts before "Save" is
    // tapped, and so goes back in the first frame in which that is true.
    const look = () => (document.querySelector(`[inert] ${sheet}`) ? history.back() : requestAnimationFrame(look))
    look()
  }, SHEET)
  await phone.tap('Save')
  await phone.page.locator(SHEET).waitFor({ state: 'detached' })
  // Going back takes effect later, so the address is compared only after a pause in which the app
  // could have been left.
  await phone.page.waitForTimeout(500)
  expect(phone.page.url()).toBe(app.address)
  await add().waitFor()
})

test('the browser’s own swipe back has shown the way already', async () => {
  await phone.page.reload()
  await add().click()
  await phone.page.locator(SHEET).waitFor()
  // Makes every `popstate` claim that the browser has already shown its own transition.
  await phone.page.evaluate(() =>
    Object.defineProperty(PopStateEvent.prototype, 'hasUAVisualTransition', { get: () => true }),
  )
  // Comes after the sheet has opened, so only the animations of its closing are noted.
  await dropAnimations(phone, 'cancel')
  await phone.page.goBack()
  await phone.page.locator(SHEET).waitFor({ state: 'detached' })
  // At least one animation was made and none took any time; an empty list would fail here.
  expect(new Set(await durations(phone))).toEqual(new Set([0]))
})

test('who asks for less motion gets none', async () => {
  const calm = await newPhone({ reducedMotion: 'reduce' })
  await dropAnimations(calm, 'cancel')
  await card(calm, 'DIAPER').getByTestId('add').click()
  await calm.page.locator(SHEET).waitFor()
  await calm.page.keyboard.press('Escape')
  await calm.page.locator(SHEET).waitFor({ state: 'detached' })
  // Stricter than the zero durations of the test before: `animate` must not have been called at
  // all, neither for opening nor for closing.
  expect(await durations(calm)).toEqual([])
  await calm.page.context().close()
})
