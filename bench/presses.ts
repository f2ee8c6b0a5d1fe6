/** From a press to what it brings, on a slow phone with a year of records. */
import type { Phone } from '../test/browser'
import { type Figure, spread } from './figure'
import { slowDown } from './phones'
import { restart, SLOW, stage, YEAR } from './stage'

const STARTS = 5
/** The browser keeps compiled code from the second start on. */
const UNCOUNTED = 2

/** Each with what stands there once it is filled. */
const TABS = [
  ['History', 'bench.week()'],
  ['Trends', `bench.figure('trend_FEED_COUNT')`],
  ['Account', `bench.usable('[aria-label="Facebook"]')`],
] as const

export async function editorFigures(): Promise<Figure[]> {
  const phone = await stage.phoneWith(YEAR)
  await slowDown(phone, SLOW)
  const times = { first: [] as number[], later: [] as number[], held: [] as number[] }
  for (let i = -UNCOUNTED; i < STARTS; i++) {
    await restart(phone)
    const first = await openAndClose(phone)
    await phone.page.waitForTimeout(500)
    const later = await openAndClose(phone)
    if (i < 0) continue
    times.first.push(first)
    times.later.push(later)
  }
  for (let i = 0; i < 3; i++) {
    await restart(phone)
    times.held.push(await phone.page.evaluate<number>('bench.longestHold()'))
  }
  return [
    {
      what: '"+" to an editor that takes input, the first after a start, slow phone',
      measured: spread(times.first),
      unit: 'ms',
      atMost: 200,
    },
    { what: 'the same for the next one', measured: spread(times.later), unit: 'ms', atMost: 200 },
    { what: 'the longest that a press waits while the other screens load', measured: spread(times.held), unit: 'ms' },
  ]
}

export async function tabFigures(): Promise<Figure[]> {
  const phone = await stage.phoneWith(YEAR)
  await slowDown(phone, SLOW)
  const times = TABS.map((): number[] => [])
  for (let i = -UNCOUNTED; i < STARTS; i++) {
    await restart(phone)
    for (const [at, [name, filled]] of TABS.entries()) {
      const [ms] = await Promise.all([phone.page.evaluate<number>(filled), phone.press(`#tab${name}`)])
      if (i >= 0) times[at]?.push(ms)
      await phone.page.waitForTimeout(700)
    }
  }
  return TABS.map(([name], at) => ({
    what: `first visit of the ${name} tab after a start, slow phone`,
    measured: spread(times[at] ?? []),
    unit: 'ms',
    atMost: 400,
  }))
}

/** Answers how long the diaper's editor took until its first choice could be pressed. */
export async function openAndClose(phone: Phone): Promise<number> {
  const [ms] = await Promise.all([
    phone.page.evaluate<number>(`bench.usable('[data-testid="wet"]')`),
    phone.at('section_DIAPER').getByTestId('add').click(),
  ])
  await phone.page.keyboard.press('Escape')
  await phone.page.waitForFunction(`!document.querySelector('[role="dialog"]')`)
  return ms
}
