/** The History tab in a real browser, on a slow phone. */
import { fileURLToPath } from 'node:url'
import type { Phone } from '../test/browser'
import { swipe } from '../test/finger'
import { type Figure, median, spread } from './figure'
import { logIn, slowDown, startPhones } from './phones'
import { startFamilies } from './startFamilies'

const FEW = 1_000
const YEAR = 10_000
const MANY = 100_000
const RUNS = 12
/** A phone that isn't new. */
const SLOW = 4

export async function historyFigures(): Promise<Figure[]> {
  const appDir = process.env.APP_DIR ?? fileURLToPath(new URL('../dist', import.meta.url))
  const backEnd = await startFamilies({ port: 0, appDir, sizes: [FEW, YEAR, MANY] })
  const phones = startPhones()
  const withRecords = async (size: number) => {
    const phone = await phones.create()
    await logIn(phone, backEnd.url, `anna${size}@home.test`)
    return phone
  }
  try {
    const { frames, blanks } = await swipeThroughYear(await withRecords(YEAR))
    const [few = [], many = []] = await openings([await withRecords(FEW), await withRecords(MANY)])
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
      { what: 'opening the tab, 1,000 records, slow phone', measured: spread(few), unit: 'ms' },
      {
        what: 'opening the tab, 100,000 records, slow phone',
        measured: spread(many),
        unit: 'ms',
        beside: { what: 'with 1,000 records', value: median(few) },
        atMost: 1.5,
      },
    ]
  } finally {
    await phones.close()
    await backEnd.stop()
  }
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
  for (let i = -3; i < RUNS; i++)
    for (const [at, phone] of all.entries()) {
      await phone.page.reload()
      await phone.at('item').waitFor()
      await phone.page.waitForFunction('bench.used < Date.now() - 1000')
      const ms = await openTab(phone)
      if (i >= 0) times[at]?.push(ms)
    }
  return times
}

/** Frames count from the touch to the rest: the pauses between two swipes would water the slow ones down. */
async function swipeThroughYear(phone: Phone) {
  await openTab(phone)
  const session = await slowDown(phone, SLOW)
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
  await phone.page.close()
  return { frames, blanks }
}
