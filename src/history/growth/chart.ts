/** What a growth chart holds, in days of age and in the unit that it is shown in. */
import { amountOf } from '~/commons/fields'
import type { Track } from '~/commons/types'
import type { UnitItem } from '~/commons/unit'
import { fromPercentile, list } from '~/track/growth'
import { convertAmount } from '~/track/shared/amount'
import { type Axis, toAgeAxis, toValueAxis } from './axis'
import { type Growth, toAgeDays } from './measurements'

export interface Curve {
  percent: number
  /** One a day, from the due day on. */
  valuez: readonly number[]
}
export interface Marker {
  word: string
  day: number
  /** Of its line, where the word stands. */
  side: 'left' | 'right'
}
export interface Chart {
  unit: UnitItem
  ageAxis: Axis & { unit: string }
  valueAxis: Axis
  /** The age at which a baby born early was due, else 0. */
  dueDay: number
  /** None while the sex isn't known. */
  curvez: Curve[]
  markerz: Marker[]
  pointz: { track: Track; day: number; value: number }[]
}

/** From the second birthday on, children are measured standing, which makes them a little shorter. */
const STANDING_DAY = 730

export function toChart({ child, fieldInfo, nowDt, trackz }: Growth): Chart {
  const { fieldKey, percentileUnitKey, unitKeyFieldKey, unitType } = fieldInfo
  // the first measurement decides, so that the chart keeps its unit as others are added
  const unit = unitType.byKey[trackz.at(-1)?.[unitKeyFieldKey] ?? ''] ?? unitType.base
  const dueDay = (child.birthDateAdjusted && toAgeDays(child, child.birthDateAdjusted)) ?? 0
  const ageAxis = toAgeAxis(toAgeDays(child, nowDt), dueDay)

  // without a sex the boys' curves still give the chart its range
  const curvez = standardCurvez(fieldKey, child.genderKey ?? 'MALE').map(({ percent, valuez }) => ({
    percent,
    valuez: valuez
      .slice(0, ageAxis.max - dueDay + 1)
      .map((value) => unitType.convertNumber(value, percentileUnitKey, unit.key)),
  }))
  const pointz = trackz.flatMap((track) => {
    const value = convertAmount(unitType, amountOf(track, fieldKey), unit.key)?.toNumber()
    return value === undefined ? [] : [{ track, day: toAgeDays(child, track.beginDt) ?? 0, value }]
  })
  const measured = pointz.map(({ value }) => value)
  const valueAxis = toValueAxis(
    Math.min(...(curvez[0]?.valuez ?? []), ...measured),
    Math.max(...(curvez.at(-1)?.valuez ?? []), ...measured),
  )

  const markerz: Marker[] = []
  if (dueDay > 0) markerz.push({ word: 'DUE DATE', day: dueDay, side: 'left' })
  if (fieldKey === 'height' && ageAxis.max >= STANDING_DAY + dueDay)
    markerz.push({ word: 'STANDING', day: STANDING_DAY + dueDay, side: 'right' })

  return { unit, ageAxis, valueAxis, dueDay, curvez: child.genderKey ? curvez : [], markerz, pointz }
}

const percentz = [2, 5, 10, 25, 50, 75, 90, 95, 98]
const known = new Map<string, Curve[]>()

/** In kilograms or centimetres. Some 16,000 powers, so worked out once. */
function standardCurvez(fieldKey: string, sex: string): Curve[] {
  const key = `${fieldKey}::${sex}`
  const curvez =
    known.get(key) ??
    percentz.map((percent) => ({
      percent,
      valuez: (list(fieldKey, sex) ?? []).map((row) => fromPercentile(percent * 0.01, ...row)),
    }))
  known.set(key, curvez)
  return curvez
}
