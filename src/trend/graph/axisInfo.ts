/** The scale of a graph, chosen from the largest amount that it shows. */
import type { Ui } from '~/ui/uiConfig'
import { MINUTE } from '~/util/date'
import { Decimal } from '~/util/decimal'
import { duration } from '~/util/format'
import { range } from '~/util/list'
import { clamp } from '~/util/value'
import type { TrendGraph } from '../sum/types'

export interface AxisInfo {
  /** The value at the top; the bottom is 0. */
  range: number
  /** From 0 up, at equal steps. The first and the last have a label. */
  tickz: { value: number; label?: string }[]
}

/** One axis for both periods, so that they can be compared. */
export function toAxisInfo({ dayz, trendGraphTypeKey }: TrendGraph, ui: Ui): AxisInfo {
  const max = Math.max(0, ...dayz.flatMap(({ current, prev }) => [current.amountValue, prev?.amountValue ?? 0]))
  if (trendGraphTypeKey === 'DURATION') return toAxisInfoDuration(max)
  // a few pills would be blocks
  return toAxisInfoDefault(trendGraphTypeKey === 'PILL' && max > 0 ? Math.max(max, 20) : max, ui)
}

/** In minutes: range, step of the labels, step of the ticks. */
const wholeDay = [1440, 240, 60] as const
const durationRowz = [
  [5, 1, 1],
  [8, 1, 1],
  [10, 2, 1],
  [15, 5, 1],
  [20, 5, 1],
  [30, 5, 1],
  [45, 15, 5],
  [60, 15, 5],
  [90, 15, 5],
  [120, 30, 10],
  [180, 30, 10],
  [240, 60, 15],
  [360, 60, 15],
  [480, 60, 30],
  [720, 120, 60],
  [960, 120, 60],
] as const

export function toAxisInfoDuration(max: number): AxisInfo {
  const [top, labelStep, tickStep] = durationRowz.find(([top]) => top * MINUTE > max) ?? wholeDay
  return toAxisInfoBase(Decimal(tickStep * MINUTE), labelStep / tickStep, top / labelStep, (value) =>
    duration(value.toNumber(), { days: false, separator: ' ', zero: false }),
  )
}

/** Four to eight labels, 1, 2 or 5 times a power of ten apart, the top one at least a tenth above the maximum. */
export function toAxisInfoDefault(max: number, { locale }: Pick<Ui, 'locale'>): AxisInfo {
  const label = (value: Decimal) => Decimal.format(value, { locale })
  if (!(max > 0)) return toAxisInfoBase(Decimal(1), 5, 4, label)
  const labels = pickStep(max, 4, 8, (step) => {
    const count = Math.ceil(max / step.toNumber())
    return step.times(count).lt(Decimal(max).times('1.1')) ? count + 1 : count
  })
  const ticks = pickStep(labels.step.toNumber(), 3, 10, (step) => labels.step.div(step).ceil().toNumber())
  return toAxisInfoBase(ticks.step, ticks.count, labels.count, label)
}

/** From the power of ten below `size`, grows or shrinks the step by 2, 5 or 10 until its count fits. */
function pickStep(size: number, fewest: number, most: number, countOf: (step: Decimal) => number) {
  const start = Decimal(1).lshift10(Math.floor(Math.log10(size)))
  const grows = countOf(start) > most
  let step = start
  for (const factor of [2, 5, 10]) {
    if (grows ? countOf(step) <= most : countOf(step) >= fewest) break
    step = grows ? start.times(factor) : start.div(factor)
  }
  return { step, count: countOf(step) }
}

function toAxisInfoBase(
  step: Decimal,
  perLabel: number,
  labelCount: number,
  label: (value: Decimal) => string,
): AxisInfo {
  const tickz = range(perLabel * labelCount + 1).map((at) => {
    const value = step.times(at)
    return { value: value.toNumber(), label: at % perLabel === 0 ? label(value) : undefined }
  })
  return { range: step.times(perLabel * labelCount).toNumber(), tickz }
}

/** How far up a column the value lies. Sleeps that overlap can add up to more than the 24 hours of the axis. */
export const bottomForAxis = (value: number, top: number): `${number}%` => `${clamp((value * 100) / top, 0, 100)}%`
