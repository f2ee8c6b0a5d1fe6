import { Decimal, type DecimalInput, type DecimalOptions } from '../decimal'
import { isAbsent } from '../maybe'

/** "1,234.5", with the device's separators. */
export function number(value: DecimalInput | null | undefined, options: DecimalOptions = {}): string {
  if (isAbsent(value) || value === '') return ''
  const separator = options.locale?.numberDecimal || '.'
  const [whole = '', fraction] = Decimal.format(value, { maxFrac: 3, ...options }).split(separator)
  const grouped = whole.replace(/\B(?=(\d{3})+$)/g, separator === ',' ? '.' : ',')
  return fraction === undefined ? grouped : grouped + separator + fraction
}

/** The singular only for exactly 1. */
export const plural = (count: number, many: string, one: string): string => (count === 1 ? one : many)

/** "84th" */
export function percentile(p: number, options: { nbsp?: string } = {}): string {
  // they reach from the 1st to the 99th: nobody is lighter than all, or heavier than oneself
  const n = Math.min(99, Math.max(1, Math.round(p * 100)))
  const tens = n % 100
  const suffix = tens > 10 && tens < 14 ? 'th' : (['th', 'st', 'nd', 'rd'][n % 10] ?? 'th')
  return `${n}${suffix}${options.nbsp ?? ''}`
}

/** "A, B and C"; the last word before the last name can be chosen. */
export function nameSeries(names: readonly string[], and = 'and'): string {
  if (names.length < 2) return names[0] ?? ''
  return `${names.slice(0, -1).join(', ')} ${and} ${names.at(-1)}`
}
