import { describe, expect, test } from 'vitest'
import type { Track } from '~/commons/types'
import { TrackType } from '~/track/TrackType'
import type { FieldInfo } from '~/track/types'
import { uiConfig } from '~/ui/uiConfig'
import { addDays, HOUR } from '~/util/date'
import { Decimal } from '~/util/decimal'
import { type Axis, toAgeAxis, toValueAxis } from './axis'
import { toChart } from './chart'
import { toLayout } from './layout'
import { type Baby, type Growth, toMeasured, toPrompt, toSummary } from './measurements'

const [weight, height] = TrackType.byKey.GROW.fieldInfoz as [FieldInfo, FieldInfo]
const birthDate = new Date(2020, 0, 10)
const girl: Baby = { birthDate, genderKey: 'FEMALE' }
const early: Baby = { ...girl, birthDateAdjusted: addDays(birthDate, 60) }

const weighed = (day: number, value: string, weightUnitKey = 'KG') =>
  ({
    key: `d${day}`,
    trackTypeKey: 'GROW',
    beginDt: addDays(birthDate, day),
    weight: Decimal(value),
    weightUnitKey,
  }) as Track
const at = (day: number, more: Partial<Growth> = {}): Growth => ({
  child: girl,
  fieldInfo: weight,
  nowDt: addDays(birthDate, day),
  trackz: [],
  ...more,
})
const labels = ({ tickz }: Axis) => tickz.map(({ label }) => label).join(' ')

describe('the age axis', () => {
  const check = (age: number, dueDay: number, step: number, max: number, text: string) =>
    test(`${age} days old, due at ${dueDay}`, () => {
      const axis = toAgeAxis(age, dueDay)
      expect([axis.min, axis.step, axis.max, `${labels(axis)} ${axis.unit}`]).toEqual([0, step, max, text])
    })
  check(0, 0, 1, 9, '0 1 2 3 4 5 6 7 8 9 days')
  check(30, 0, 4, 36, '0 4 8 12 16 20 24 28 32 36 days')
  check(100, 0, 14, 126, '0 2 4 6 8 10 12 14 16 18 weeks')
  check(365, 0, 60, 480, '0 2 4 6 8 10 12 14 16 months')
  check(730, 0, 92, 920, '0 3 6 9 12 15 18 21 24 27 30 months')
  check(1830, 0, 183, 2196, '0 6 12 18 24 30 36 42 48 54 60 66 72 months')
  check(12_000, 0, 1825, 14_600, '0 5 10 15 20 25 30 35 40 years')
  check(30, 60, 7, 84, '0 1 2 3 4 5 6 7 8 9 10 11 12 weeks')
})

describe('the value axis', () => {
  const check = (min: number, max: number, text: string) =>
    test(`${min} to ${max}`, () => expect(labels(toValueAxis(min, max))).toBe(text))
  check(5.5, 18.96, '4 5 6 7 8 9 10 11 12 13 14 15 16 17 18 19 20')
  check(12.6, 18.9, '12 12.5 13 13.5 14 14.5 15 15.5 16 16.5 17 17.5 18 18.5 19 19.5')
  // steps that floating point can't hold
  check(2.55, 4.5, '2.4 2.6 2.8 3 3.2 3.4 3.6 3.8 4 4.2 4.4 4.6')
})

describe('markers', () => {
  const check = (what: string, growth: Growth, markerz: [string, number][]) =>
    test(what, () => expect(toChart(growth).markerz.map(({ day, word }) => [word, day])).toEqual(markerz))
  check('height at 600 days', at(600, { fieldInfo: height }), [])
  check('height at 601 days', at(601, { fieldInfo: height }), [['STANDING', 730]])
  check('weight at 601 days', at(601), [])
  check('born early', at(800, { child: early, fieldInfo: height }), [
    ['DUE DATE', 60],
    ['STANDING', 790],
  ])
  check('born late', at(30, { child: { ...girl, birthDateAdjusted: addDays(birthDate, -9) } }), [])
})

test('the oldest measurement gives the unit, and the range takes in what lies beyond the curves', () => {
  const trackz = [weighed(60, '22', 'LB'), weighed(30, '4', 'STONE'), weighed(0, '3.2')]
  const { curvez, pointz, unit, valueAxis } = toChart(at(60, { trackz }))
  expect([unit.key, valueAxis.max]).toEqual(['KG', 10.5])
  expect(pointz.map(({ day, value }) => [day, value.toFixed(2)])).toEqual([
    [60, '9.98'],
    [0, '3.20'],
  ])
  // the WHO's figures for newborn girls
  expect(curvez.map(({ valuez }) => valuez[0]?.toFixed(1)).join(' ')).toBe('2.4 2.5 2.7 2.9 3.2 3.6 3.9 4.0 4.3')
  expect(toChart(at(60)).unit.key).toBe('LB')
})

test('without a sex there are no curves, and the range is that of boys', () => {
  const { curvez, valueAxis } = toChart(at(365, { child: { birthDate } }))
  expect([curvez, valueAxis]).toEqual([[], toChart(at(365, { child: { birthDate, genderKey: 'MALE' } })).valueAxis])
})

test('curves begin at the due date, take a spot a column, and their labels keep apart', () => {
  const { curvez, markerz } = toLayout(toChart(at(1500, { child: early })), { height: 120, width: 250 }, 12)
  for (const [i, { labelY, path }] of curvez.entries()) {
    expect(path.startsWith(`M${markerz[0]?.x.toFixed(2)} `)).toBe(true)
    expect(path.split('L').length).toBeLessThan(252)
    expect((curvez[i - 1]?.labelY ?? Number.POSITIVE_INFINITY) - labelY).toBeGreaterThan(11.99)
  }
})

describe('the percentile', () => {
  const check = (what: string, child: Baby, day: number, kilos: string, lines: string[], age?: string) =>
    test(what, () => {
      const summary = toSummary(weighed(day, kilos), at(400, { child }), uiConfig.std)
      expect([summary.percentilez.map(({ label, value }) => `${label} ${value}`), summary.age]).toEqual([lines, age])
    })
  check('of a girl', girl, 0, '3.2322', ['Girls Percentile 50th'], 'Birth')
  check('of a boy', { birthDate, genderKey: 'MALE' }, 0, '3.3464', ['Boys Percentile 50th'], 'Birth')
  check('without a sex', { birthDate }, 0, '3.2322', ['Girls Percentile 50th', 'Boys Percentile 41st'], 'Birth')
  check('counts from the due date', early, 60, '3.2322', ['Girls Percentile 50th'], '8 weeks')
  check('before the due date', early, 59, '3.2', [], '8 weeks')
  check('without a birth date', { genderKey: 'FEMALE' }, 0, '3.2', [])
})

describe('the prompt', () => {
  const check = (child: Baby, begin: string, label: string) =>
    test(begin, () =>
      expect(toPrompt(child, birthDate)).toEqual({ label, text: `${begin} to display the matching growth charts.` }),
    )
  check({}, 'Add your child’s sex and birthdate', 'Add now')
  check({ genderKey: 'MALE' }, 'Add your child’s birthdate', 'Add now')
  check({ birthDate }, 'Add your child’s sex', 'Add now')
  check({ ...girl, birthDate: addDays(birthDate, 1) }, 'Your child’s birthdate must be in the past', 'Change now')
  test('none for a baby that was born today further east', () => {
    const noonBefore = new Date(birthDate.getTime() - 12 * HOUR)
    expect(toPrompt(girl, noonBefore)).toBeUndefined()
    expect(toPrompt(girl, new Date(noonBefore.getTime() - 12 * HOUR))).toBeDefined()
  })
})

test('a measurement shows only for its measure, and only while growth is recorded', () => {
  const trackz = [weighed(0, '3')]
  expect(toMeasured(trackz, weight, ['GROW'])).toEqual(trackz)
  expect([toMeasured(trackz, height, ['GROW']), toMeasured(trackz, weight, ['SLEEP'])]).toEqual([[], []])
})
