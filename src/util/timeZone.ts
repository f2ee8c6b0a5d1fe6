/** Times of day in any time zone, for a server that serves devices all over the world. */
import { addDays, DAY, MINUTE, setTimePartial, type TimePartial } from './date'

/**
 * That time on the calendar day of the instant, or `days` later; without a zone, in the device's own. As with `Date`, a time
 * that the clocks skip comes that much later, and one that comes twice is the first.
 */
export function atTimeOfDay(dt: Date, time: TimePartial, days: number, zone?: string): Date {
  if (zone === undefined) return setTimePartial(addDays(setTimePartial(dt, { hours: 12 }), days), time)
  const day = Math.floor((Number(dt) + offsetAt(Number(dt), zone)) / DAY) + days
  const onClock = day * DAY + ((time.hours ?? 0) * 60 + (time.minutes ?? 0)) * MINUTE
  const [before, after] = [offsetAt(onClock - DAY, zone), offsetAt(onClock + DAY, zone)]
  const offset = [before, after].find((each) => offsetAt(onClock - each, zone) === each) ?? before
  return new Date(onClock - offset)
}

/** The zone's usual name; nothing for a text that names none. */
export function toTimeZone(name: string): string | undefined {
  try {
    return new Intl.DateTimeFormat('en-US', { timeZone: name }).resolvedOptions().timeZone
  } catch {
    return undefined
  }
}

const formats = new Map<string, Intl.DateTimeFormat>()

/** How far the zone's clocks are ahead of UTC, in ms. */
function offsetAt(ms: number, timeZone: string): number {
  const format = formats.get(timeZone) ?? new Intl.DateTimeFormat('en-US', { timeZone, timeZoneName: 'longOffset' })
  formats.set(timeZone, format)
  const [, sign, hours = 0, minutes = 0] = /GMT([+-])(\d+):(\d+)/.exec(format.format(ms)) ?? []
  return (sign === '-' ? -1 : 1) * (Number(hours) * 60 + Number(minutes)) * MINUTE
}
