import type { BeginEnd, TimePartial } from '~/util/date'
import { atTimeOfDay } from '~/util/timeZone'

/** The daytime that the latest night's end began, up to the next night. It may be over already. */
export function toDayBeginEndDt(
  { begin, end }: BeginEnd<TimePartial>,
  dt: Date,
  zone?: string,
): { dayBeginDt: Date; dayEndDt: Date } {
  const sameDay = atTimeOfDay(dt, end, 0, zone)
  const dayBeginDt = sameDay <= dt ? sameDay : atTimeOfDay(dt, end, -1, zone)
  const nextNight = atTimeOfDay(dayBeginDt, begin, 0, zone)
  return { dayBeginDt, dayEndDt: nextNight >= dayBeginDt ? nextNight : atTimeOfDay(dayBeginDt, begin, 1, zone) }
}

/** The next time it is that late, never the given instant itself. */
export function setTimePartialAfter(dt: Date, time: TimePartial, zone?: string): Date {
  const sameDay = atTimeOfDay(dt, time, 0, zone)
  return sameDay > dt ? sameDay : atTimeOfDay(dt, time, 1, zone)
}
