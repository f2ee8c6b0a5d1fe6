import { fromDayIndex } from '~/util/date'
import { format } from '~/util/format'

/** Day keys compare as text in the order of the days: counted from 1970, those of 1997 to 2243 have five digits. */
export const toKey = (dayIndex: number): string => String(dayIndex)

export interface DayInfo {
  /** "March 5" */
  accessibleDate: string
  /** "2025" */
  accessibleYear: string
  /** "5" */
  date: string
  /** "We" */
  day: string
  /** "Mar" */
  month: string
  /** "25" */
  year: string
  dateDts: number
  nextDateDts: number
}

/** Not kept: the instants change when the phone travels to another time zone. */
export function getInfoByDayIndex(dayIndex: number): DayInfo {
  const dt = fromDayIndex(dayIndex)
  return {
    accessibleDate: format(dt, 'LLLL d'),
    accessibleYear: format(dt, 'y'),
    date: format(dt, 'd'),
    day: format(dt, 'EEEEEE'),
    month: format(dt, 'LLL'),
    year: format(dt, 'yy'),
    dateDts: dt.getTime(),
    nextDateDts: fromDayIndex(dayIndex + 1).getTime(),
  }
}
