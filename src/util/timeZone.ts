/** Days and times of day in any time zone: records and devices come from all over the world. */
import { addDays, DAY, fromDayIndex, isValidDate, MINUTE, setTimePartial, type TimePartial } from './date'
import { clamp } from './value'

/** The last instant that a `Date` can hold. */
const MAX_MS = 8.64e15

/**
 * That time on the calendar day of the instant, or `days` later; without a zone, in the device's own. As with `Date`, a time
 * that the clocks skip comes that much later, and one that comes twice is the first.
 */
export function atTimeOfDay(dt: Date, time: TimePartial, days: number, zone?: string): Date {
  if (zone === undefined) return setTimePartial(addDays(setTimePartial(dt, { hours: 12 }), days), time)
  const day = Math.floor((Number(dt) + offsetAt(Number(dt), zone)) / DAY) + days
  return fromClock(day * DAY + ((time.hours ?? 0) * 60 + (time.minutes ?? 0)) * MINUTE, zone)
}

/**
 * The device's beginning of the day that begins in the zone at that instant. Of the nearest one, since an instant may be the
 * midnight of another place, some hours off. Nothing when the zone is unknown.
 */
export function toOwnMidnight(dt: Date, zone: string): Date | undefined {
  const day = dayIn(zone)?.(dt.getTime())
  return day === undefined ? undefined : valid(fromDayIndex(day))
}

/** The zone's beginning of the day that begins on the device at that instant, or nearest to it. Nothing when the zone is unknown. */
export function toMidnightIn(zone: string, dt: Date): Date | undefined {
  const ms = midnightIn(zone)?.(nearestDay(dt.getTime() - dt.getTimezoneOffset() * MINUTE))
  return ms === undefined ? undefined : valid(new Date(ms))
}

/** The zone's usual name; nothing for a text that names none. */
export const toTimeZone = (name: string): string | undefined => formatOf(name)?.resolvedOptions().timeZone

/** The instant at which the zone's clocks show that time, which is given as if they showed UTC. */
function fromClock(clockMs: number, zone: string): Date {
  const [before, after] = [offsetAt(clockMs - DAY, zone), offsetAt(clockMs + DAY, zone)]
  const offset = [before, after].find((each) => offsetAt(clockMs - each, zone) === each) ?? before
  return new Date(clockMs - offset)
}

/** Noon still belongs to the day that has begun. */
const nearestDay = (clockMs: number) => Math.ceil(clockMs / DAY - 0.5)

/** How far the zone's clocks are ahead of UTC, in ms. */
function offsetAt(ms: number, zone: string): number {
  const text = formatOf(zone)?.format(clamp(ms, -MAX_MS, MAX_MS)) ?? ''
  const [, sign, hours = 0, minutes = 0] = /GMT([+-])(\d+):(\d+)/.exec(text) ?? []
  return (sign === '-' ? -1 : 1) * (Number(hours) * 60 + Number(minutes)) * MINUTE
}

const formatOf = remembered(500, (zone: string) => {
  try {
    return new Intl.DateTimeFormat('en-US', { timeZone: zone, timeZoneName: 'longOffset' })
  } catch {
    return undefined
  }
})

/** Days by their index, asked for once for each zone and day: a long list holds the same few again and again. */
const ofZone = (answer: (zone: string, value: number) => number) =>
  remembered(50, (zone: string) => formatOf(zone) && remembered(10_000, (value: number) => answer(zone, value)))
const dayIn = ofZone((zone, ms) => nearestDay(ms + offsetAt(ms, zone)))
const midnightIn = ofZone((zone, day) => fromClock(day * DAY, zone).getTime())

const valid = (dt: Date) => (isValidDate(dt) ? dt : undefined)

/** No zone's name is longer. */
const LONGEST = 100

/** Keeps the answers. Names and instants come from anybody's records, so all are forgotten when there are too many. */
function remembered<Key, Value>(limit: number, answer: (key: Key) => Value): (key: Key) => Value {
  const known = new Map<Key, Value>()
  return (key) => {
    if (typeof key === 'string' && key.length > LONGEST) return answer(key)
    if (known.has(key)) return known.get(key) as Value
    if (known.size >= limit) known.clear()
    const value = answer(key)
    known.set(key, value)
    return value
  }
}
