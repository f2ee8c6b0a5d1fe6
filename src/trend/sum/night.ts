/** Day and night: which hours a trend looks at, and what of a record lies in them. */
import type { Track } from '~/commons/types'
import type { NightBeginEnd } from '~/model/childType'
import { TrackType, type TrackTypeItem } from '~/track/TrackType'
import { addDays, beginOfDay, isBetweenTimes, isEqualTimePartial, setTimePartial } from '~/util/date'
import type { Slice, TrendContext } from './types'

export interface Span {
  beginDt: Date
  endDt: Date
}

/** The night's begin is night, its end is day. */
export const isNight = (dt: Date, { nightBeginEnd }: Pick<TrendContext, 'nightBeginEnd'>): boolean =>
  isBetweenTimes(dt, nightBeginEnd.begin ?? {}, nightBeginEnd.end ?? {})

/** A record is of the day or of the night as a whole: a sleep by its middle, anything else by its begin. */
export function isNightTrack(track: Track, context: TrendContext): boolean {
  const type: TrackTypeItem = TrackType.byKey[track.trackTypeKey]
  return isNight(type.trendDt(track), context)
}

export const isDayTrack = (track: Track, context: TrendContext): boolean => !isNightTrack(track, context)

export const includeTimePartial = (dayNight: 'day' | 'night', night: NightBeginEnd): NightBeginEnd =>
  dayNight === 'night' ? night : { begin: night.end, end: night.begin }

/** The window on one calendar day: a morning and an evening when it crosses midnight, nothing when it ends as it begins. */
export function spanzOfDay(dt: Date, window: NightBeginEnd | undefined): Span[] {
  const day = { beginDt: beginOfDay(dt), endDt: beginOfDay(addDays(dt, 1)) }
  if (!window) return [day]
  const { begin, end } = window
  if (isEqualTimePartial(begin ?? {}, end ?? {})) return []
  const [beginDt, endDt] = [setTimePartial(dt, begin), setTimePartial(dt, end)]
  return beginDt <= endDt
    ? [{ beginDt, endDt }]
    : [
        { beginDt: day.beginDt, endDt },
        { beginDt, endDt: day.endDt },
      ]
}

/** The stretches of a sleep inside and outside the window, for drawing. */
export function toSlicez(track: Track, { nowDt, window }: TrendContext): Slice[] | undefined {
  const { begin, end } = { begin: window?.begin ?? {}, end: window?.end ?? {} }
  if (isEqualTimePartial(begin, end)) return undefined
  // never the stored end: one in the far future would be walked to, day by day
  const endDt = TrackType.byKey.SLEEP.getEndDtWithMax(track, nowDt) ?? nowDt
  const slicez = [{ beginDt: track.beginDt, include: isBetweenTimes(track.beginDt, begin, end) }]
  for (let dayDt = beginOfDay(track.beginDt); dayDt < endDt; dayDt = beginOfDay(addDays(dayDt, 1))) {
    const enter = { beginDt: setTimePartial(dayDt, begin), include: true }
    const leave = { beginDt: setTimePartial(dayDt, end), include: false }
    const boundz = enter.beginDt <= leave.beginDt ? [enter, leave] : [leave, enter]
    slicez.push(...boundz.filter(({ beginDt }) => beginDt > track.beginDt && beginDt < endDt))
  }
  return slicez
}
