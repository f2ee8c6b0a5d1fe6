import { describe, expect, test } from 'vitest'
import { addDays } from '~/util/date'
import { fromPercentile, list, percentile, zScore } from '.'

const born = new Date(2025, 0, 1)
const at = (value: number, days: number, field = 'weight', sex = 'MALE') =>
  percentile(value, addDays(born, days), born, field, sex)

describe('percentile', () => {
  test('a boy of 30 days and 5 kg weighs more than 81 % of his age', () => expect(at(5, 30)).toBeCloseTo(0.81, 2))
  test('the median is the middle, at any age', () => {
    for (const days of [0, 30, 729, 730, 731, 1830])
      expect(at(list('height', 'FEMALE')?.[days]?.[1] ?? 0, days, 'height', 'FEMALE')).toBeCloseTo(0.5)
  })
  test.each([
    ['before birth', at(3, -1)],
    ['after the last table row', at(20, 1831)],
    ['unknown sex', at(5, 30, 'weight', 'OTHER')],
    ['unknown measure', at(5, 30, 'constructor')],
    ['without birth date', percentile(5, born, undefined, 'weight', 'MALE')],
  ])('nothing %s', (_, result) => expect(result).toBeUndefined())
})

test('tables reach every day, straight between the published rows, and jump where lying length becomes standing height', () => {
  for (const field of ['weight', 'height', 'headSize'])
    for (const sex of ['FEMALE', 'MALE']) expect(list(field, sex)).toHaveLength(1831)
  expect(list('weight', 'FEMALE')?.[1826]?.map((n) => Number(n.toPrecision(6)))).toEqual([-0.3518, 18.2179, 0.14821])
  const height = (day: number) => list('height', 'MALE')?.[day]?.[1] ?? 0
  expect(height(731) - height(730)).toBeLessThan(-0.5)
})

test('value and percentile turn into one another', () => {
  expect(zScore(11, 1, 10, 0.1)).toBeCloseTo(1)
  expect(zScore(10 * Math.exp(0.1), 0, 10, 0.1)).toBeCloseTo(1)
  expect(fromPercentile(0.98, 1, 10, 0.1)).toBeCloseTo(12.0504414, 6)
  expect(fromPercentile(0.5, -0.3, 10, 0.1)).toBe(10)
})
