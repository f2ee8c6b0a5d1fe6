/*
 * Checks that the unit kinds convert, add up and format as expected. Exact amounts go in as
 * `Decimal` and come out as text, so the comparisons see digits and not a rounded float.
 * Conversion, absent amounts, kinds without a common measure, sums and labels are taken in turn,
 * and no test leaves state for another.
 */
import { expect, test } from 'vitest'
import { char } from '~/util/char'
import { Decimal } from '~/util/decimal'
import { dose, mass, temperature, UnitType, volume, volumeDrink } from './unit'

const { nbsp, nnbsp } = char
const text = (value: Decimal | undefined) => value?.toString()

test.each([
  [volume, 120, 'ML', 'FLOZ', '4.0576827242211596602'],
  [volume, 4, 'FLOZ', 'ML', '118.29411825'],
  [mass, 1, 'KG', 'LB', '2.2046226218487758072'],
  [temperature, 98.6, 'F', 'C', '37'],
  [temperature, 37, 'C', 'F', '98.6'],
  [volumeDrink, 2, 'GLASS', 'FLOZ', '16'],
])('%s converts %s %s to %s', (kind, value, from, to, expected) => {
  // The first 21 characters are compared, since a division can run on: 120 / 29.5735295625 is cut,
  // not rounded, after 19 places.
  expect(text(kind.convert(Decimal(value), from, to))?.slice(0, 21)).toBe(expected)
})

test.each([null, undefined])('an amount that is %s stays absent', (absent) => {
  // These two kinds cover a base unit, a ratio and the Celsius formula.
  for (const unit of [...mass.all, ...temperature.all]) {
    const answers = [
      unit.toBaseUnit(absent),
      unit.fromBaseUnit(absent),
      unit.toBaseUnitNumber(absent),
      unit.fromBaseUnitNumber(absent),
    ]
    expect(answers.filter((answer) => answer !== undefined)).toEqual([])
  }
  expect([mass.convertNumber(absent, 'KG', 'LB'), mass.convertNumber(absent, 'KG', 'KG')]).toEqual([
    undefined,
    undefined,
  ])
})

test('doses have no common measure', () => {
  // Equal keys hand the amount back before any unit is looked up, so even a dose passes.
  expect(text(dose.convert(Decimal(2), 'ML', 'ML'))).toBe('2')
  expect(dose.convert(undefined, 'ML', 'TSP')).toBeUndefined()
  expect(() => dose.convert(Decimal(2), 'ML', 'TSP')).toThrow("nonconvertible enum type 'ML'")
})

test('a sum is in the first unit named, even by an absent amount', () => {
  const sum = (...amounts: [number | undefined, string][]) => {
    const [value, unitKey] = volume.addQuantity(
      ...amounts.map(([amount, key]) => [amount === undefined ? undefined : Decimal(amount), key] as const),
    )
    return [value.round(10).toString(), unitKey]
  }
  expect(sum([2, 'FLOZ'], [60, 'ML'])).toEqual(['4.0288413621', 'FLOZ'])
  // The order is that of the kind, not of the arguments: FLOZ stands before ML in `volume`.
  expect(sum([undefined, 'ML'], [3, 'FLOZ'])).toEqual(['3', 'FLOZ'])
  expect(sum([2, 'ML'], [undefined, 'ML'])).toEqual(['2', 'ML'])
  expect(sum([2, 'ML'], [5, 'BARREL'])).toEqual(['2', 'ML'])
  expect(volume.byKey.ML?.roundDp(Decimal(4.25), undefined)).toBe(2)
})

test.each([
  ['dose', 'TAB', 1, `1${nnbsp}tab`],
  ['dose', 'TAB', 0, `0${nnbsp}tabs`],
  ['volumeDrink', 'GLASS', 2.5, `2.5${nbsp}glasses`],
  ['mass', 'LB', 7.25, `7${nnbsp}lb${nbsp}4${nnbsp}oz`],
  ['mass', 'LB', 7, `7${nnbsp}lb`],
  ['mass', 'LB', 7.9999, `8${nnbsp}lb`],
  ['temperature', 'C', 38.5, `38.5${nnbsp}°C`],
])('%s %s: %s', (kind, unit, value, expected) => {
  // For 7.9999 lb, 127.9984 oz are rounded to 128 first, which gives 8 lb and no ounces.
  expect(UnitType.byKey[kind]?.byKey[unit]?.format(Decimal(value))).toBe(expected)
})
