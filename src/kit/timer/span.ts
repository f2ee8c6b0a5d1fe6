/** Which ends of a sleep move when one of them is picked: what was set stays, and only what nobody has set follows. */
import { addDuration, beginOfMinute, duration, HOUR, isEqualDt } from '~/util/date'
import type { Maybe } from '~/util/maybe'

export type SpanKey = 'beginDt' | 'endDt' | 'duration'
export interface SpanFields {
  readonly beginDt?: Date | null
  readonly endDt?: Date | null
  /** The end that a press on Stop has set. */
  readonly stopped?: number | null
}

/** What was set since the sheet opened. */
export interface Touched {
  /** The latest first. */
  readonly keyz: readonly SpanKey[]
  /** The sleep as it stood before the latest, if that was a date. */
  readonly beforeDate?: SpanFields
}
export const untouched: Touched = { keyz: [] }

export const touch = ({ keyz }: Touched, ...latest: SpanKey[]): Touched => ({
  keyz: [...latest, ...keyz.filter((key) => !latest.includes(key))],
})

/** After a restart, nobody knows what was set. Of a sleep without length, it was the start: most people begin with that. */
export const touchedOf = (touched: Touched, { beginDt, endDt }: SpanFields): Touched =>
  touched.keyz.length === 0 && beginDt && isEqualDt(beginDt, endDt) ? touch(touched, 'beginDt') : touched

/** A date may be picked twice before it is right. */
export const touchDate = (touched: Touched, key: SpanKey, span: SpanFields): Touched => ({
  ...touch(touched, key),
  beforeDate: (touched.keyz[0] === key && touched.beforeDate) || span,
})

/** What ends later than that after its begin is more likely to have ended before it. */
export const LONG_NIGHT = 16 * HOUR

/** What changes when the begin or the end is picked. */
export function pickTime(
  key: 'beginDt' | 'endDt',
  { beginDt, endDt }: SpanFields,
  picked: Date,
  { beforeDate, keyz }: Touched,
  part: 'date' | 'time' = 'time',
): SpanFields {
  const dt = beginOfMinute(picked)
  // an empty sleep becomes a stopped one without length
  if (!beginDt) return { beginDt: dt, endDt: dt }
  // a timer begins within a minute: an end in its first one would lie before that
  const alone = { [key]: key === 'endDt' && isEqualDt(dt, beginOfMinute(beginDt)) ? beginDt : dt }
  if (!endDt) return alone

  const length = duration(beginDt, endDt, { minutes: true })
  const whole = key === 'beginDt' ? [dt, addDuration(dt, length)] : [addDuration(dt, -length), dt]
  const other = key === 'beginDt' ? 'endDt' : 'beginDt'
  const otherHasFollowed = length === 0 && keyz.includes(key) && !keyz.includes(other)
  const isLengthSet = keyz.find((each) => each !== key) === 'duration'
  if (otherHasFollowed || isLengthSet) return toSpan(whole)

  // 11:50 PM that becomes 12:10 AM by its date and then its time leaves the end where it stood before both
  const left = { beginDt, endDt, ...(keyz[0] === key && beforeDate), ...alone }
  if (isNight(left)) return toSpan([left.beginDt, left.endDt])
  // a date alone moves the whole sleep, or a nap that was yesterday would last until today
  return part === 'date' ? toSpan(whole) : alone
}

const toSpan = ([beginDt, endDt]: readonly Maybe<Date>[]): SpanFields => ({ beginDt, endDt })

function isNight({ beginDt, endDt }: SpanFields): boolean {
  const length = beginDt && endDt ? duration(beginDt, endDt) : 0
  return length > 0 && length <= LONG_NIGHT
}
