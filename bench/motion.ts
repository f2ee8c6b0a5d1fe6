/** A sheet on its way in and out, on a slow phone. */
import { type Figure, spread } from './figure'
import { underThumb } from './phones'
import { openAndClose } from './presses'
import { SLOW, stage, YEAR } from './stage'

const RUNS = 10
/** Between two ways; within one, the browser tells of each frame. */
const PAUSE_MILLIS = 100

export async function motionFigures(): Promise<Figure[]> {
  const phone = await stage.phoneWith(YEAR)
  const session = await underThumb(phone, SLOW)
  await openAndClose(phone)
  const frames = await framesOfMotion(session, async () => {
    for (let i = 0; i < RUNS; i++) {
      await openAndClose(phone)
      await phone.page.waitForTimeout(500)
    }
  })
  return [
    {
      what: 'slow frames while a sheet opens and closes, slow phone',
      measured: { median: (100 * frames.filter((ms) => ms > 25).length) / frames.length },
      unit: '%',
      atMost: 10,
    },
    { what: 'a frame of it', measured: spread(frames), unit: 'ms' },
  ]
}

interface TraceEvent {
  name: string
  /** In microseconds. */
  ts: number
  args?: { frame_reporter?: { has_compositor_animation?: boolean } }
}

/**
 * The time between the frames that reach the screen while the browser moves something by itself. The page can't count them: they
 * come also while it is busy.
 */
async function framesOfMotion(
  session: Awaited<ReturnType<typeof underThumb>>,
  run: () => Promise<void>,
): Promise<number[]> {
  const events: TraceEvent[] = []
  session.on('Tracing.dataCollected', ({ value }) => events.push(...(value as unknown as TraceEvent[])))
  await session.send('Tracing.start', { categories: 'benchmark,cc,viz', transferMode: 'ReportEvents' })
  await run()
  const isComplete = new Promise((resolve) => session.once('Tracing.tracingComplete', resolve))
  await session.send('Tracing.end')
  await isComplete
  const millisOf = (isWanted: (event: TraceEvent) => boolean | undefined) =>
    events
      .filter(isWanted)
      .map(({ ts }) => ts / 1000)
      .sort((a, b) => a - b)
  const moving = millisOf(({ args }) => args?.frame_reporter?.has_compositor_animation)
  const shown = millisOf(({ name }) => name === 'Display::FrameDisplayed')
  if (moving.length === 0 || shown.length === 0) throw new Error('the browser has told of no motion')
  const ways: { begin: number; end: number }[] = []
  for (const at of moving) {
    const way = ways.at(-1)
    if (way && at - way.end < PAUSE_MILLIS) way.end = at
    else ways.push({ begin: at, end: at })
  }
  return ways.flatMap(({ begin, end }) => {
    const seen = shown.filter((at) => at >= begin && at <= end)
    return seen.slice(1).map((at, i) => at - (seen[i] ?? 0))
  })
}
