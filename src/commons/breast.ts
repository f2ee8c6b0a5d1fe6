/** The two side timers of a breastfeed or a combined feed. */
import { isFiniteNumber, util } from './codec'
import { duration } from './duration'
import { all, type Fields, field, text } from './fields'
import type { TrackDbObj } from './types'

const side = (name: 'breastLeft' | 'breastRight'): Fields => {
  const begin = field(`${name}BeginDt`, util.dt)
  return {
    fromDbObj: (dbObj) => ({ ...begin.fromDbObj(dbObj), [`${name}Duration`]: sideDuration(name, dbObj) }),
    toDbObj: (track) => ({ ...begin.toDbObj(track), [`${name}Duration`]: track[`${name}Duration`] ?? null }),
  }
}

export const breastFields = all(text('breastBeginSide'), text('breastEndSide'), side('breastLeft'), side('breastRight'))

export const breastFieldGroups = [
  ['breastLeftBeginDt', 'breastLeftDuration'],
  ['breastRightBeginDt', 'breastRightDuration'],
] as const

/** Old records hold the side's begin and end in place of its duration. */
function sideDuration(name: string, dbObj: TrackDbObj): number | undefined {
  const stored = dbObj[`${name}Duration`]
  return isFiniteNumber(stored) ? stored : duration(util.dt.fromDbObj(dbObj[`${name}BeginDt`]), util.dt.fromDbObj(dbObj[`${name}EndDt`]))
}
