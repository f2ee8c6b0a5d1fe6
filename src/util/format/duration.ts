import { char } from '../char'
import { DAY, HOUR, MINUTE, SECOND } from '../date'
import { twoDigits } from '../text'

export interface DurationOptions {
  /** The text for less than a minute ("Just started"); callers compare with the default "0m". */
  readonly zeroText?: string
  /** False leaves out parts that are zero: "2h" in place of "2h 0m". */
  readonly zero?: boolean
  /** False counts on in hours: "26h 5m". */
  readonly days?: boolean
  /** Between the parts; a no-break space by default. */
  readonly separator?: string
}

/** "12m", "2h 30m", from a day on "1d 2h". */
export function duration(ms: number, options: DurationOptions = {}): string {
  const { zeroText = '0m', zero = true, days = true, separator = char.nbsp } = options
  const total = Math.max(0, Math.floor(ms / MINUTE) * MINUTE)
  if (!total) return zeroText
  const parts =
    days && total >= DAY
      ? [
          [Math.floor(total / DAY), 'd'],
          [Math.floor((total % DAY) / HOUR), 'h'],
        ]
      : [
          [Math.floor(total / HOUR), 'h'],
          [Math.floor((total % HOUR) / MINUTE), 'm'],
        ]
  return parts
    .filter(([count], i) => count || (zero && i > 0))
    .map(([count, unit]) => `${count}${unit}`)
    .join(separator)
}

export type TimerUnit = 'hours' | 'minutes' | 'seconds'

/** The digits of a running clock, one text a unit; only the first is without leading zeros. */
export function timerParts(ms: number, _reference: unknown, options: { timerUnits: readonly TimerUnit[] }): string[] {
  const size = { hours: HOUR, minutes: MINUTE, seconds: SECOND }
  let rest = Math.max(0, ms)
  return options.timerUnits.map((unit, i) => {
    const count = Math.floor(rest / size[unit])
    rest -= count * size[unit]
    return i === 0 ? String(count) : twoDigits(count)
  })
}
