import { assert } from '~/util/assert'
import { memoValue } from '~/util/memoValue'
import standards from './standards.json'

/** Skewness, median and coefficient of variation of a measurement at one day of age. */
type LmsRow = readonly [L: number, M: number, S: number]
type GrowthFieldKey = 'weight' | 'height' | 'headSize'
type Sex = 'FEMALE' | 'MALE'

/** The last day of age that every table covers. */
export const MAX_DAYS = 1830

const names = {
  weight: { FEMALE: 'weightFemale', MALE: 'weightMale' },
  height: { FEMALE: 'heightFemale', MALE: 'heightMale' },
  headSize: { FEMALE: 'headSizeFemale', MALE: 'headSizeMale' },
} as const

/** One row for every day of age, in kilograms or centimetres; absent for a field or sex that has no table. */
export function list(fieldKey: string, sex: string): readonly LmsRow[] | undefined {
  const bySex = Object.hasOwn(names, fieldKey) ? names[fieldKey as GrowthFieldKey] : undefined
  if (!bySex || !Object.hasOwn(bySex, sex)) return undefined
  const name = bySex[sex as Sex]
  return memoValue(standards, name, [], () => toDays(standards[name]))
}

/** The standards list only the days where the curve bends; between two of them L, M and S run straight. */
function toDays(rows: readonly (readonly number[])[]): LmsRow[] {
  const result: LmsRow[] = []
  rows.forEach((row, i) => {
    const [day, ...lms] = row as [number, number, number, number]
    const [nextDay, ...nextLms] = (rows[i + 1] ?? [day + 1, ...lms]) as [number, number, number, number]
    assert(nextDay > day, 'growth standards must ascend by day')
    for (let at = day; at < nextDay; at++) {
      const part = (at - day) / (nextDay - day)
      const mix = (n: 0 | 1 | 2) => lms[n] + (nextLms[n] - lms[n]) * part
      result.push([mix(0), mix(1), mix(2)])
    }
  })
  return result
}
