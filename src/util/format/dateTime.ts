import { char } from '../char'
import { addDays, DAY, differenceInDays, getDt0, isSameDay, MINUTE, setTimePartial, type TimePartial } from '../date'
import { twoDigits } from '../text'
import { duration } from './duration'
import type { LocaleOptions } from './locale'
import { format } from './pattern'

type Instant = Date | number

/** Every text of an instant takes (instant, now, options); options are the theme object with the caller's own laid over it. */
export interface DateTimeOptions extends LocaleOptions {
  /** The text for this very minute; false: none. */
  readonly now?: string | false
  /** The text for today's date; false: the date itself. */
  readonly today?: string | false
  /** The text for yesterday, "YD" on rows with little room; false: the date itself. */
  readonly yday?: string | false
  /** False: no weekday names for the last six days. */
  readonly weekday?: boolean
  /** True: always with the year; false: never; else only for another year than this. */
  readonly year?: boolean
  readonly hideDateWithin24Hours?: boolean
  readonly hideTimeBeforeWeek?: boolean
}

/** "3:05 PM", or "15:05" where the device uses 24 hours. */
export const time = (dt: Instant, options: LocaleOptions = {}): string =>
  format(dt, options.locale?.timeHour24 ? 'HH:mm' : `h:mm'${char.nbsp}'a`)

export const timePartial = (value: TimePartial, options: LocaleOptions = {}): string =>
  time(setTimePartial(getDt0(), value), options)

/** Longer ago than the last six days, whose weekdays name them. */
const isBeforeWeek = (dt: Instant, nowDt: Instant) => differenceInDays(nowDt, dt) > 6

/** "Today", "Yesterday", "Tue", "Mar 5" or "Mar 5, 2025". */
export function datetimeDate(dt: Instant, nowDt: Instant, options: DateTimeOptions = {}): string {
  const { today = 'Today', yday = 'Yesterday', weekday = true, year } = options
  if (today !== false && isSameDay(dt, nowDt)) return today
  if (yday !== false && today !== false && isSameDay(dt, addDays(nowDt, -1))) return yday
  if (weekday && Number(dt) <= Number(nowDt) && !isBeforeWeek(dt, nowDt)) return format(dt, 'EEE')
  const withYear = year ?? new Date(dt).getFullYear() !== new Date(nowDt).getFullYear()
  return format(dt, withYear ? 'MMM d, y' : 'MMM d')
}

/** The time alone, or "Now" within this minute. */
export function datetimeTime(dt: Instant, nowDt: Instant, options: DateTimeOptions = {}): string {
  const { now = 'Now' } = options
  return now !== false && Math.abs(Number(nowDt) - Number(dt)) < MINUTE ? now : time(dt, options)
}

/** "Mar 5, 2025, 3:05 PM"; near instants shorter, by the options. */
export function datetime(dt: Instant, nowDt: Instant, options: DateTimeOptions = {}): string {
  const timeText = datetimeTime(dt, nowDt, options)
  if (timeText === (options.now ?? 'Now')) return timeText
  const date = datetimeDate(dt, nowDt, options)
  // not what lies ahead: a screen's `nowDt` is up to a minute old, so an entry that was just saved does
  if (options.hideTimeBeforeWeek && isBeforeWeek(dt, nowDt)) return date
  return /\d$/.test(date) ? `${date}, ${timeText}` : `${date} ${timeText}`
}

/** Today "3:05 PM", else "YD 3:05 PM", "Tue 3:05 PM", "Mar 5, 3:05 PM". */
export function dtToday(dt: Instant, nowDt: Instant, options: DateTimeOptions = {}): string {
  const age = Number(nowDt) - Number(dt)
  if (isSameDay(dt, nowDt) || (options.hideDateWithin24Hours && age >= 0 && age < DAY)) return time(dt, options)
  return datetime(dt, nowDt, { ...options, now: false, yday: options.yday ?? 'YD' })
}

/** "Just now", "12m ago", "2h 59m ago", then as `dtToday`; `now` is the text for the last minute. */
export function relToday(dt: Instant, nowDt: Instant, options: DateTimeOptions = {}): string {
  const age = Number(nowDt) - Number(dt)
  if (Math.abs(age) < MINUTE) return options.now || 'Just now'
  if (age < 0 || age >= DAY) return dtToday(dt, nowDt, { ...options, now: false })
  return `${duration(age, { zero: false })} ago`
}

/** "Mar 5, 2025" */
export const date = (dt: Instant, nowDt: Instant, options: DateTimeOptions = {}): string =>
  datetimeDate(dt, nowDt, { weekday: false, year: true, ...options })

/** "Tue, Mar 5"; with `shortDay` false "Tuesday, March 5". */
export const dateToday = (dt: Instant, options: { shortDay?: boolean } = {}): string =>
  format(dt, options.shortDay === false ? 'EEEE, MMMM d' : 'EEE, MMM d')

/** A birth date or due date as people write it: "Mar 5, 2025". */
export const birthDate = (dt: Instant): string => format(dt, 'MMM d, y')

/** An hour mark of a 24-hour clock: "07", or "7" with `hour24Zero` false. */
export const hourParts = (
  hour: number,
  options: { hour24Zero?: boolean } = {},
): { label: string; meridiem: string } => ({
  label: options.hour24Zero === false ? String(hour % 24) : twoDigits(hour % 24),
  meridiem: '',
})
