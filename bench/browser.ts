/** The home screen in a real browser: saving a record, and scrolling. */
import type { Phone } from '../test/browser'
import { type Figure, median, spread } from './figure'
import { framesOfScrolling, slowDown } from './phones'
import { SLOW, stage, YEAR } from './stage'

const RUNS = 10
const DOWN_AND_UP = [1, 2, 3].flatMap(() => [-500, -500, 500, 500])

export async function saveFigures(): Promise<Figure[]> {
  const [anna, ben] = [await stage.phoneWith(YEAR), await stage.phoneWith(YEAR, 'ben')]
  await slowDown(anna, SLOW)
  const { own, other, stored } = await saves(anna, ben)
  const bareInserts = await anna.page.evaluate<number[]>(`bench.bareInserts(${5 * RUNS})`)
  return [
    { what: 'a save from the press to the own screen, slow phone', measured: spread(own), unit: 'ms', atMost: 200 },
    { what: "  to the other caregiver's screen", measured: spread(other), unit: 'ms', atMost: 1000 },
    {
      what: '  to stored',
      measured: spread(stored),
      unit: 'ms',
      beside: { what: 'a bare insert and flush in the same file', value: median(bareInserts) },
    },
  ]
}

export async function scrollFigures(): Promise<Figure[]> {
  const frames = await framesOfScrolling(await stage.phoneWith(YEAR), SLOW, DOWN_AND_UP)
  return [
    {
      what: 'slow frames while scrolling the home screen, slow phone',
      measured: { median: (100 * frames.filter((ms) => ms > 25).length) / frames.length },
      unit: '%',
      atMost: 5,
    },
  ]
}

/** Diapers on the first phone, seen on both. */
async function saves(anna: Phone, ben: Phone) {
  const times = { own: [] as number[], other: [] as number[], stored: [] as number[] }
  for (let i = 0; i < RUNS; i++) {
    await anna.at('section_DIAPER').getByTestId('add').click()
    await anna.press(i % 2 ? 'wet' : 'dirty')
    const seen = [anna, ben].map(({ page }) => page.evaluate(`bench.change('section_DIAPER')`) as Promise<number>)
    await anna.page.waitForTimeout(100)
    await anna.page.getByRole('dialog').getByText('Save', { exact: true }).click()
    const [own = 0, other = 0] = await Promise.all(seen)
    const { pressed, stored } = (await anna.page.evaluate('({ ...bench })')) as { pressed: number; stored: number }
    times.own.push(own - pressed)
    times.other.push(other - pressed)
    times.stored.push(stored - pressed)
    await anna.page.getByRole('dialog').waitFor({ state: 'detached' })
    await anna.page.waitForTimeout(300)
  }
  return times
}
