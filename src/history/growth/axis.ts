/** The two axes of a growth chart: whole steps, with a little room beyond what is drawn. */
import { Decimal } from '~/util/decimal'

export interface Axis {
  min: number
  max: number
  step: number
  tickz: { value: number; label: string }[]
}

/** [days from tick to tick, days that its unit counts, the unit] */
type AgeStep = readonly [step: number, unitDays: number, unit: string]
const longestAgeStep: AgeStep = [7300, 365, 'years']
const ageStepz: readonly AgeStep[] = [
  [1, 1, 'days'],
  [2, 1, 'days'],
  [4, 1, 'days'],
  [7, 7, 'weeks'],
  [14, 7, 'weeks'],
  [30, 30, 'months'],
  [60, 30, 'months'],
  [92, 92 / 3, 'months'],
  [183, 183 / 6, 'months'],
  [366, 366, 'years'],
  [1098, 366, 'years'],
  [1825, 365, 'years'],
  [3650, 365, 'years'],
]
const valueStepz = [0.1, 0.2, 0.5, 1, 2, 5, 10, 20, 50]

/** In days from birth. `dueDay` is the age at which a baby born early was due. */
export function toAgeAxis(ageDays = 300, dueDay = 0): Axis & { unit: string } {
  const max = Math.min(Math.max(ageDays, 7 + dueDay), 43_800 + dueDay)
  const [step, unitDays, unit] = ageStepz.find(([days]) => max / days <= 10) ?? longestAgeStep
  return { ...toAxis(0, max, step, [0, 0.2], (days) => String(Math.round(days.toNumber() / unitDays))), unit }
}

export function toValueAxis(min: number, max: number): Axis {
  const step = valueStepz.find((each) => (max - min) / each <= 16) ?? 100
  return toAxis(min, max, step, [0.05, 0.05], String)
}

/** Counts in whole steps and multiplies exactly: in floating point, twelve steps of 0.2 would be labelled 2.4000000000000004. */
function toAxis(
  min: number,
  max: number,
  step: number,
  [below, above]: readonly [number, number],
  toLabel: (value: Decimal) => string,
): Axis {
  const at = (steps: number) => Decimal(step).times(steps)
  const span = max - min
  let first = Math.trunc(min / step)
  while (at(first).toNumber() > min - span * below) first--
  let last = Math.trunc(max / step) + 1
  while (at(last).toNumber() < max + span * above) last++
  const tickz = Array.from({ length: last - first + 1 }, (_, i) => at(first + i))
  return {
    min: at(first).toNumber(),
    max: at(last).toNumber(),
    step,
    tickz: tickz.map((value) => ({ value: value.toNumber(), label: toLabel(value) })),
  }
}

/** How far along an axis of that length a value lies. */
export const plot = (value: number, { max, min }: Axis, length: number): number =>
  ((value - min) / (max - min)) * length
