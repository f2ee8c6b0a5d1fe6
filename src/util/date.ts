import type { Maybe } from './maybe'
import { twoDigits } from './text'
/** A time of day. */
export interface TimePartial {
  hours?: number
  minutes?: number
}
export interface BeginEnd<T> {
  begin: T
  end: T
}

type Instant = Date | number

export const SECOND = 1000
export const MINUTE = 60 * SECOND
export const HOUR = 60 * MINUTE
export const DAY = 24 * HOUR

const copy = (dt: Instant, change: (date: Date) => unknown): Date => {
  const date = new Date(dt)
  change(date)
  return date
}

export const beginOfDay = (dt: Instant): Date => copy(dt, (date) => date.setHours(0, 0, 0, 0))
// not by the local clock, which would move an instant of the hour that comes twice into the first one
const beginOf = (unit: number) => (dt: Instant) => new Date(Math.floor(Number(dt) / unit) * unit)
export const beginOfMinute = beginOf(MINUTE)
export const beginOfSecond = beginOf(SECOND)

/** The same time of day that many calendar days later, also across a clock change. */
export const addDays = (dt: Instant, days: number): Date => copy(dt, (date) => date.setDate(date.getDate() + days))
export const addDuration = (dt: Instant, ms: number): Date => new Date(Number(dt) + ms)

/** That time on the same day. */
export const setTimePartial = (dt: Instant, time: Maybe<TimePartial>): Date =>
  copy(dt, (date) => date.setHours(time?.hours ?? 0, time?.minutes ?? 0, 0, 0))
export const toTimePartial = (dt: Instant): Required<TimePartial> => ({
  hours: new Date(dt).getHours(),
  minutes: new Date(dt).getMinutes(),
})

/** A fixed day without a clock change, on which times of day can be compared. */
export const getDt0 = (): Date => new Date(2001, 0, 10)

/** From a to b in ms. With `minutes`, both are cut to the minute first, so that the result agrees with the clock times shown. */
export function duration(a: Instant, b: Instant, options?: { minutes?: boolean }): number {
  return options?.minutes ? Number(beginOfMinute(b)) - Number(beginOfMinute(a)) : Number(b) - Number(a)
}

export const isAfter = (a: Instant, b: Instant): boolean => Number(a) > Number(b)
export const isBefore = (a: Instant, b: Instant): boolean => Number(a) < Number(b)
export const isEqualDt = (a: Maybe<Instant>, b: Maybe<Instant>): boolean =>
  a && b ? Number(a) === Number(b) : !a && !b
export const isSameDay = (a: Instant, b: Instant): boolean => Number(beginOfDay(a)) === Number(beginOfDay(b))
export const isValidDate = (dt: unknown): dt is Date => dt instanceof Date && !Number.isNaN(dt.getTime())

export const minutesOfDay = (time: Maybe<TimePartial>): number => (time?.hours ?? 0) * 60 + (time?.minutes ?? 0)
export const isEqualTimePartial = (a: Maybe<TimePartial>, b: Maybe<TimePartial>): boolean =>
  a && b ? minutesOfDay(a) === minutesOfDay(b) : !a && !b

/** Whether the time of day lies in the window (begin included, end not), which crosses midnight when its end isn't after its begin. */
export function isBetweenTimes(dt: Instant | TimePartial, begin: TimePartial, end: TimePartial): boolean {
  const at = minutesOfDay(dt instanceof Date || typeof dt === 'number' ? toTimePartial(dt) : dt)
  const from = minutesOfDay(begin)
  const to = minutesOfDay(end)
  return from < to ? at >= from && at < to : at >= from || at < to
}

const extreme = (dts: readonly Maybe<Date>[], better: (a: Date, b: Date) => boolean): Date | undefined => {
  let best: Date | undefined
  for (const dt of dts) if (dt && (!best || better(dt, best))) best = dt
  return best
}
/** The earliest; absent instants are ignored. */
export const minDt = (...dts: Maybe<Date>[]): Date | undefined => extreme(dts, isBefore)
/** The latest; absent instants are ignored. */
export const maxDt = (...dts: Maybe<Date>[]): Date | undefined => extreme(dts, isAfter)

/** Counts local days since 1970, so that consecutive days differ by 1 whatever the clock does. */
export function toDayIndex(dt: Instant): number {
  const date = new Date(dt)
  return Math.floor(Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / DAY)
}
/** The local midnight of that day. */
export function fromDayIndex(index: number): Date {
  const utc = new Date(index * DAY)
  return new Date(utc.getUTCFullYear(), utc.getUTCMonth(), utc.getUTCDate())
}

/** Calendar days from b to a. Whole 24-hour periods would be one short after a clock change. */
export const differenceInDays = (a: Instant, b: Instant): number => toDayIndex(a) - toDayIndex(b)
export const differenceInMinutes = (a: Instant, b: Instant): number => Math.trunc((Number(a) - Number(b)) / MINUTE)

export const ageDays = (birthDate: Instant, dt: Instant): number => differenceInDays(dt, birthDate)
/** Whole months; somebody born on the 31st completes a shorter month on its last day. */
export function ageMonths(birthDate: Instant, dt: Instant): number {
  const at = new Date(dt)
  const birth = new Date(birthDate)
  const months = (at.getFullYear() - birth.getFullYear()) * 12 + at.getMonth() - birth.getMonth()
  const lastDay = new Date(at.getFullYear(), at.getMonth() + 1, 0).getDate()
  return months - (at.getDate() < Math.min(birth.getDate(), lastDay) ? 1 : 0)
}

/** The days since the last whole month. */
export function ageDaysOfMonth(birthDate: Instant, dt: Instant): number {
  const birth = new Date(birthDate)
  const first = new Date(birth.getFullYear(), birth.getMonth() + ageMonths(birthDate, dt), 1)
  const lastDay = new Date(first.getFullYear(), first.getMonth() + 1, 0).getDate()
  return differenceInDays(dt, addDays(first, Math.min(birth.getDate(), lastDay) - 1))
}

export const durationFromParts = ({
  hours = 0,
  minutes = 0,
  seconds = 0,
}: {
  hours?: number
  minutes?: number
  seconds?: number
}): number => hours * HOUR + minutes * MINUTE + seconds * SECOND

/** "2025-03-05", the local date. */
export const toIsoDate = (dt: Date): string =>
  `${String(dt.getFullYear()).padStart(4, '0')}-${twoDigits(dt.getMonth() + 1)}-${twoDigits(dt.getDate())}`
/** The local midnight of "2025-03-05"; nothing for any other text. */
export function fromIsoDate(text: unknown): Date | undefined {
  const match = typeof text === 'string' ? /^(\d{4})-(\d{2})-(\d{2})/.exec(text) : null
  if (!match) return undefined
  const [year, month, day] = match.slice(1).map(Number) as [number, number, number]
  const date = new Date(year, month - 1, day)
  return date.getMonth() === month - 1 && date.getDate() === day ? date : undefined
}

/** Moves one end of a span of the day. Equal ends could mean no time or all day, so the other one gives way by a minute. */
export function withEnd<T extends Maybe<TimePartial>>(
  span: BeginEnd<T>,
  which: keyof BeginEnd<T>,
  time: TimePartial,
): BeginEnd<T | TimePartial> {
  const other = which === 'begin' ? 'end' : 'begin'
  const pushed = toTimePartial(addDuration(setTimePartial(getDt0(), time), MINUTE))
  return { ...span, [which]: time, [other]: isEqualTimePartial(time, span[other]) ? pushed : span[other] }
}
