/** The two side timers of a breastfeed or a combined feed. */
import { isFiniteNumber, util } from './codec'
import { duration } from './duration'
import { all, type Fields, text } from './fields'
import type { LoosePart } from './trackTypeBase'
import type { Track } from './types'

const side = (name: 'breastLeft' | 'breastRight'): Fields => {
  const [beginDt, endDt, total] = [`${name}BeginDt`, `${name}EndDt`, `${name}Duration`] as const
  return {
    fromDbObj(dbObj) {
      const begin = util.dt.fromDbObj(dbObj[beginDt])
      // old records hold the side's begin and end in place of its duration
      const stored = isFiniteNumber(dbObj[total]) ? dbObj[total] : duration(begin, util.dt.fromDbObj(dbObj[endDt]))
      return { [beginDt]: begin, [total]: stored }
    },
    toDbObj: (track) => ({ [beginDt]: util.dt.toDbObj(track[beginDt]), [total]: track[total] ?? null }),
  }
}

export const breastFields = all(text('breastBeginSide'), text('breastEndSide'), side('breastLeft'), side('breastRight'))

export const breastFieldGroups = [
  ['breastLeftBeginDt', 'breastLeftDuration'],
  ['breastRightBeginDt', 'breastRightDuration'],
] as const

/** One of two people may have stopped the feed, and the other one changed sides: it would run on, or on both sides at once. */
export const breastTimers: LoosePart = {
  names: ['breastLeftBeginDt', 'breastLeftDuration', 'breastRightBeginDt', 'breastRightDuration', 'breastEndSide'],
  isTorn: (_, __, clash) => clash('breastLeftBeginDt', 'breastRightBeginDt'),
}

/** Whether a side's timer runs. Pumping has one timer, which is kept as the left side's. */
export const isBreastTimer = (track: Pick<Track, 'breastLeftBeginDt' | 'breastRightBeginDt'>): boolean =>
  Boolean(track.breastLeftBeginDt || track.breastRightBeginDt)
