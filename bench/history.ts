/** The History tab in a real browser, on a slow phone. */
import type { Phone } from '../test/browser'
import { swipe } from '../test/finger'
import { type Figure, median, spread } from './figure'
import { slowDown, underThumb } from './phones'
import { FEW, MANY, restart, SLOW, stage, YEAR } from './stage'

const RUNS = 5

export async function swipeFigures(): Promise<Figure[]> {
  const { frames, blanks } = await swipeThroughYear(await stage.phoneWith(YEAR))
  return [
    {
      what: 'slow frames while swiping through a year, slow phone',
      measured: { median: (100 * frames.filter((ms) => ms > 25).length) / frames.length },
      unit: '%',
      atMost: 5,
    },
    {
      what: 'rests with a blank column on that way',
      measured: { median: (100 * blanks.filter(Boolean).length) / blanks.length },
      unit: '%',
      atMost: 0,
    },
  ]
}

export async function historyFigures(): Promise<Figure[]> {
  const [few = [], many = []] = await openings([await stage.phoneWith(FEW), await stage.phoneWith(MANY)])
  return [
    { what: 'opening the tab, 1,000 records, slow phone', measured: spread(few), unit: 'ms' },
    {
      what: 'opening the tab, 100,000 records, slow phone',
      measured: spread(many),
      unit: 'ms',
      beside: { what: 'with 1,000 records', value: median(few) },
      atMost: 1.5,
    },
  ]
}

async function openTab(phone: Phone): Promise<number> {
  const drawn = phone.page.evaluate('bench.week()') as Promise<number>
  await phone.press('#tabHistory')
  return drawn
}

/** The first opening after a start. In turns, so that whatever else this machine does slows all of them alike. */
async function openings(all: readonly Phone[]): Promise<number[][]> {
  const times = all.map((): number[] => [])
  for (const phone of all) await slowDown(phone, SLOW)
  // the browser keeps compiled code from the second start on
  for (let i = -2; i < RUNS; i++)
    for (const [at, phone] of all.entries()) {
      await restart(phone)
      const ms = await openTab(phone)
      if (i >= 0) times[at]?.push(ms)
    }
  return times
}

/** Frames count from the touch to the rest: the pauses between two swipes would water the slow ones down. */
async function swipeThroughYear(phone: Phone) {
  await openTab(phone)
  const session = await underThumb(phone, SLOW)
  const frames: number[] = []
  const blanks: boolean[] = []
  for (let isAtEnd = false; !isAtEnd; ) {
    await phone.page.evaluate('void (bench.resting = bench.swipe())')
    await swipe(session, { x: 60, y: 500 }, { x: 280 })
    const rest = (await phone.page.evaluate('bench.resting')) as { frames: number[]; filled: number; isAtEnd: boolean }
    frames.push(...rest.frames)
    blanks.push(rest.filled < 7)
    isAtEnd = rest.isAtEnd
  }
  return { frames, blanks }
}
