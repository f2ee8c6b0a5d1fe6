import { addDays, duration, HOUR } from '~/util/date'
import type { Maybe } from '~/util/maybe'

/** Further away, the time is more likely a slip, or one of a day that still has to be picked. */
const NIGHT = 12 * HOUR

/**
 * The day that is meant when only the time was picked, for something that has happened: after midnight, "11:40 PM" is that of the
 * evening before, and what began then and ended at "12:50 AM" did so today.
 */
export function toPastTime(picked: Date, nowDt: Date, notBefore?: Maybe<Date>): Date {
  const [dayBefore, dayAfter] = [addDays(picked, -1), addDays(picked, 1)]
  if (picked > nowDt) return duration(dayBefore, nowDt) <= NIGHT ? dayBefore : picked
  const isAfterMidnight = notBefore && picked < notBefore && duration(notBefore, dayAfter) <= NIGHT
  return isAfterMidnight && dayAfter <= nowDt ? dayAfter : picked
}
