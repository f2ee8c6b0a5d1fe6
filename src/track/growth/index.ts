import { differenceInDays } from '~/util/date'
import { list, MAX_DAYS } from './tables'

export { list } from './tables'

/** @public */
export const maxDays = (_fieldKey: string): number => MAX_DAYS

/**
 * The share of children of that age and sex who measure less, from 0 to 1. The value is in kilograms or centimetres.
 * Absent before birth and beyond the last day of the standards.
 */
export function percentile(
  value: number | undefined,
  dt: Date | undefined,
  birthDate: Date | undefined,
  fieldKey: string,
  sex: string,
): number | undefined {
  if (value === undefined || !dt || !birthDate) return undefined
  const age = differenceInDays(dt, birthDate)
  const row = age < 0 ? undefined : list(fieldKey, sex)?.[Math.floor(age)]
  return row && toShare(zScore(value, ...row))
}

/** The measurement at a percentile (0 to 1) for one row of the standards. */
export function fromPercentile(p: number, L: number, M: number, S: number): number {
  const z = toZ(p)
  return L === 0 ? M * Math.exp(S * z) : M * (1 + L * S * z) ** (1 / L)
}

/** How many standard deviations a value lies from the median, after the row's skewness is taken out. */
export const zScore = (value: number, L: number, M: number, S: number): number =>
  L === 0 ? Math.log(value / M) / S : ((value / M) ** L - 1) / (L * S)

// The error function has no closed form; Winitzki's approximation is exact to 4 digits and can be turned around.
const A = (8 * (Math.PI - 3)) / (3 * Math.PI * (4 - Math.PI))

function erf(x: number): number {
  const xx = x * x
  return Math.sign(x) * Math.sqrt(1 - Math.exp((-xx * (4 / Math.PI + A * xx)) / (1 + A * xx)))
}

function erfInverse(y: number): number {
  const log = Math.log(1 - y * y)
  const b = 2 / (Math.PI * A) + log / 2
  return Math.sign(y) * Math.sqrt(Math.sqrt(b * b - log / A) - b)
}

const toShare = (z: number): number => (1 + erf(z / Math.SQRT2)) / 2

const zByPercentile = new Map<number, number>()

/** The growth chart asks for nine percentiles on every day of five years, so each is worked out once. */
function toZ(p: number): number {
  const known = zByPercentile.get(p)
  if (known !== undefined) return known
  const z = Math.SQRT2 * erfInverse(2 * p - 1)
  zByPercentile.set(p, z)
  return z
}
