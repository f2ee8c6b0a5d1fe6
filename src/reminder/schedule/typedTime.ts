/** What typing into one part of a time of day makes of it. An emptied field gives null. */
import type { TimePartial } from '~/util/date'
import { clamp } from '~/util/value'

export const isPm = ({ hours = 0 }: TimePartial): boolean => hours > 11
export const hour12Of = ({ hours = 0 }: TimePartial): number => hours % 12 || 12

/** The time stays in its half of the day, unless the hour is one that only a clock of 24 hours has. */
export function withHour12(time: TimePartial, typed: string | null): TimePartial {
  const hour = clamp(typed ?? 1, 0, 23)
  return { ...time, hours: hour > 12 ? hour : (hour % 12) + (isPm(time) ? 12 : 0) }
}
export const withHour24 = (time: TimePartial, typed: string | null): TimePartial => ({
  ...time,
  hours: clamp(typed, 0, 23),
})
export const withMinute = (time: TimePartial, typed: string | null): TimePartial => ({
  ...time,
  minutes: clamp(typed, 0, 59),
})
export const inOtherHalf = (time: TimePartial): TimePartial => ({ ...time, hours: ((time.hours ?? 0) + 12) % 24 })
