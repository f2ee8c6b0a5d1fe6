import { addDays, type BeginEnd, setTimePartial, type TimePartial } from '~/util/date'

/** The daytime that the latest night's end began, up to the next night. It may be over already. */
export function toDayBeginEndDt({ begin, end }: BeginEnd<TimePartial>, dt: Date): { dayBeginDt: Date; dayEndDt: Date } {
  const sameDay = setTimePartial(dt, end)
  const dayBeginDt = sameDay <= dt ? sameDay : setTimePartial(addDays(dt, -1), end)
  const nextNight = setTimePartial(dayBeginDt, begin)
  return { dayBeginDt, dayEndDt: nextNight >= dayBeginDt ? nextNight : setTimePartial(addDays(dayBeginDt, 1), begin) }
}

/** The next time it is that late, never the given instant itself. */
export function setTimePartialAfter(dt: Date, time: TimePartial): Date {
  const sameDay = setTimePartial(dt, time)
  return sameDay > dt ? sameDay : setTimePartial(addDays(dt, 1), time)
}
