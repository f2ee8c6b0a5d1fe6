/** How the developer pages write times and logged values. */
import { char } from '~/util/char'
import { isSameDay } from '~/util/date'
import { format } from '~/util/format'
import { isAbsent, type Maybe } from '~/util/maybe'

/** To the millisecond, with the date unless it is today's. */
export function fmtAt(dt: Maybe<Date | number>, nowDt: Date): string | undefined {
  if (isAbsent(dt)) return undefined
  return format(dt, isSameDay(dt, nowDt) ? 'HH:mm:ss.SSS' : `y-MM-dd${char.nbsp}HH:mm:ss.SSS`)
}

export const toLogText = (body: readonly unknown[]): string => body.map(toText).join(' ')

function toText(value: unknown): string {
  if (typeof value !== 'object' || value instanceof Error) return String(value)
  try {
    return JSON.stringify(value)
  } catch {
    // it holds itself
    return Object.prototype.toString.call(value)
  }
}

/** "-1.25 sec" */
export const fmtServerOffset = (millis: Maybe<number>): string => `${Math.trunc(millis ?? 0) / 1000} sec`

/** Minutes east of UTC: "+60", "+0", "-300". */
export function fmtZoneOffset(dt: Pick<Date, 'getTimezoneOffset'>): string {
  const minutes = -dt.getTimezoneOffset()
  return `${minutes < 0 ? '' : '+'}${minutes}`
}
