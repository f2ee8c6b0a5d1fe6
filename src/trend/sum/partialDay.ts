/** Today is not over: it weighs as much as has passed of it, and is held against as much of yesterday. */
import type { TrendDay } from '~/model/trend/TrendDay'
import { addDuration, beginOfDay, duration, isSameDay } from '~/util/date'
import { clamp } from '~/util/value'
import { spanzOfDay } from './night'
import type { CountedDay, TrendContext } from './types'

/**
 * What the total of these days (newest first, none before the first record) is divided by. A day on which the clocks change is one
 * day like any other.
 */
export function extractPartialDayCount([newest, ...older]: readonly TrendDay[], context: TrendContext): number {
  if (!newest || older.length === 0) return 1
  return older.length + (isSameDay(newest.beginDt, context.nowDt) ? partialDayEndingAt(context) : 1)
}

/** The share of today's window that has passed, or of the whole day where there is no window. */
export function partialDayEndingAt({ nowDt, window }: Pick<TrendContext, 'nowDt' | 'window'>): number {
  let [passed, whole] = [0, 0]
  for (const { beginDt, endDt } of spanzOfDay(nowDt, window)) {
    passed += clamp(duration(beginDt, nowDt), 0, duration(beginDt, endDt))
    whole += duration(beginDt, endDt)
  }
  return whole ? passed / whole : partialDayEndingAt({ nowDt })
}

/** The day as far as today has come, measured from midnight so that both sides are equally long. */
export function untilSameTime({ day, trackz }: CountedDay, nowDt: Date): CountedDay {
  const untilDt = addDuration(day.beginDt, duration(beginOfDay(nowDt), nowDt))
  return { day, trackz: trackz.filter(({ beginDt }) => beginDt <= untilDt), untilDt }
}
