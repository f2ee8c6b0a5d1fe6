/** Which days the timelines show, and which records lie on each. */
import type { Track } from '~/commons/types'
import { toKey } from '~/kit/calendar/dayInfo'
import { TrackHistoryChunkModel } from '~/model/familyModel/read/history'
import { TrackType } from '~/track/TrackType'
import { fromDayIndex, toDayIndex } from '~/util/date'
import type { MatchTrackInfo } from '../filter/historyFilter'

export interface TrackDay {
  key: string
  dayIndex: number
  /** Earliest first. Null until they are read; empty when there are none. */
  trackInfoz: readonly { track: Track }[] | null
}

/** Day indexes, both included. */
export interface DaySpan {
  oldest: number
  newest: number
}

const MIN_DAYS = 7

/** From the family's oldest record to today, and at least a week. */
export function toHistorySpan(oldestDt: Date | undefined, nowDt: Date): DaySpan {
  const newest = toDayIndex(nowDt)
  return { oldest: Math.min(toDayIndex(oldestDt ?? nowDt), newest - MIN_DAYS + 1), newest }
}

/** Newest first, none of them read yet. */
export const toDayz = ({ oldest, newest }: DaySpan): TrackDay[] =>
  Array.from({ length: newest - oldest + 1 }, (_, at) => ({
    key: toKey(newest - at),
    dayIndex: newest - at,
    trackInfoz: null,
  }))

/** The chunks of these days, newest first, and the one before: it is there when the next swipe brings it in. */
export function toChunkz({ oldest, newest }: DaySpan): number[] {
  const { toChunkDayIndex } = TrackHistoryChunkModel
  const last = toChunkDayIndex(toChunkDayIndex(oldest) - 1)
  const chunkz: number[] = []
  for (let chunk = toChunkDayIndex(newest); chunk >= last; chunk = toChunkDayIndex(chunk - 1)) chunkz.push(chunk)
  return chunkz
}

/** A chunk's days, each with every record that touches it. `trackz` come newest first. */
export function spreadChunk(chunk: number, trackz: readonly Track[]): TrackDay[] {
  const end = TrackHistoryChunkModel.toChunkMinMaxDayIndex(chunk)?.maxDi ?? chunk
  const infozByDay = Array.from({ length: end - chunk }, (): { track: Track }[] => [])
  for (const track of trackz) {
    const { beginDt, endDt } = TrackType.byKey[track.trackTypeKey].getDtz(track)
    const from = toDayIndex(beginDt)
    // a sleep until midnight has no part in the day that begins then; one that ends before its begin is still on that day
    const to = Math.min(Math.max(from, toDayIndex(Number(endDt) - 1)), end - 1)
    for (let day = Math.max(from, chunk); day <= to; day++) infozByDay[day - chunk]?.unshift({ track })
  }
  return infozByDay.map((trackInfoz, at) => ({ key: toKey(chunk + at), dayIndex: chunk + at, trackInfoz }))
}

/** A day as the sums take it: its bounds, and the records that pass the filter, absent until they are read. */
export function toPeriod({ dayIndex, trackInfoz }: TrackDay, matchTrackInfo: MatchTrackInfo) {
  return {
    beginDts: fromDayIndex(dayIndex).getTime(),
    endDts: fromDayIndex(dayIndex + 1).getTime(),
    trackz: trackInfoz?.filter(matchTrackInfo).map(({ track }) => track),
  }
}
