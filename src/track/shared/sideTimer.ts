import { addDuration, duration, MINUTE, maxDt, minDt } from '~/util/date'

/**
 * The time of one stopwatch in whole minutes: what ran before, and the current run if there is one, up to now and never
 * past `maxDuration`. Only the current run is cut to the window, since nobody knows when the earlier ones were.
 */
export function sideDuration(
  maxDuration: number,
  sideBeginDt?: Date,
  earlier = 0,
  nowDt?: Date,
  beginDt?: Date,
  endDt?: Date,
): number {
  let ms = earlier ?? 0
  if (sideBeginDt) {
    const from = maxDt(sideBeginDt, beginDt) ?? sideBeginDt
    const to = minDt(nowDt, addDuration(sideBeginDt, maxDuration - ms), endDt) ?? from
    ms += Math.max(0, duration(from, to))
  }
  return Math.round(ms / MINUTE) * MINUTE
}

/** From when the stopwatch would have started without a pause, to when a running one is reported as forgotten. */
export function unstoppedBeginEndDt(
  unstoppedTimerDuration: number,
  sideBeginDt: Date,
  earlier = 0,
): { beginDt: Date; endDt: Date } {
  const beginDt = addDuration(sideBeginDt, -(earlier ?? 0))
  return { beginDt, endDt: addDuration(beginDt, unstoppedTimerDuration) }
}
