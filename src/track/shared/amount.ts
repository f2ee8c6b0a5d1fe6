/** Amounts with a unit: as texts, as bars, and summed over a period although people mix ounces and millilitres. */
import type { Amount } from '~/commons/fields'
import type { ByName } from '~/commons/types'
import type { UnitItem, UnitTypeItem } from '~/commons/unit'
import type { Ui } from '~/ui/uiConfig'
import { Decimal } from '~/util/decimal'
import { number } from '~/util/format'
import { dict } from '~/util/value'
import type { SummaryItem, SummaryTrend, TrackTypeSummary, TrendUnits } from '../types'

/** The amount and its unit, if it has both. A unit that only a newer app knows can't be converted, so such an amount counts as none. */
function known(kind: UnitTypeItem, [value, unitKey]: Amount): { value: Decimal; unit: UnitItem } | undefined {
  const unit = kind.byKey[unitKey ?? '']
  return value && unit && { value, unit }
}

/** "4.5 fl oz"; the bare number when the unit is unknown. */
export function formatAmount(kind: UnitTypeItem, [value, unitKey]: Amount, ui: Ui): string | undefined {
  return (
    value && (kind.byKey[unitKey ?? '']?.format(value, ui) ?? number(value, { ...ui, maxFrac: value.decimalPlaces }))
  )
}

/** How much of a bar the amount fills, when `full` (in the base unit) fills it all. */
export function toGraph(kind: UnitTypeItem, amount: Amount, full: number): number | undefined {
  const value = toBaseAmount(kind, amount)
  return value && value.toNumber() / full
}

/** The total as a header shows it: the number, and the short name of its unit. */
export function toHeaderTotal(
  kind: UnitTypeItem,
  amount: Amount | undefined,
  ui: Ui,
): { lastTotal?: string; lastTotalUnit?: string } {
  const found = amount && known(kind, amount)
  return found
    ? { lastTotal: Decimal.format(found.value, ui), lastTotalUnit: found.unit.labelHeader ?? found.unit.label }
    : {}
}

const toBaseAmount = (kind: UnitTypeItem, amount: Amount): Decimal | undefined =>
  convertAmount(kind, amount, kind.base.key)

export function convertAmount(kind: UnitTypeItem, amount: Amount, toUnitKey: string): Decimal | undefined {
  const found = known(kind, amount)
  return found && kind.convert(found.value, found.unit.key, toUnitKey)
}

/** The sum in the first unit of the kind, rounded to what people entered; a single amount stays as it is. */
export function sumAmounts(kind: UnitTypeItem, ...amounts: readonly Amount[]): [Decimal, string] | undefined {
  const present = amounts.filter((amount) => known(kind, amount))
  if (present.length < 2) return present[0] as [Decimal, string] | undefined
  const [sum, unitKey] = kind.addQuantity(...present)
  return [sum.round(kind.byKey[unitKey]?.roundDp(...present.map(([value]) => value))), unitKey]
}

// ---- sums over a period, in the base unit, beside the units that people entered

type UnitField = keyof TrendUnits
type SumField = Extract<keyof TrackTypeSummary, `${string}Volume`>

export function addAmounts(kind: UnitTypeItem, summary: TrackTypeSummary, field: SumField, ...amounts: Amount[]): void {
  for (const amount of amounts) {
    const value = toBaseAmount(kind, amount)
    if (value) summary[field] = (summary[field] ?? Decimal(0)).plus(value)
  }
}

export function addUnits(kind: UnitTypeItem, summary: TrackTypeSummary, field: UnitField, ...amounts: Amount[]): void {
  const keyz = amounts.flatMap((amount) => known(kind, amount)?.unit.key ?? [])
  if (keyz.length === 0) return
  const units = summary[field] ?? dict<true>()
  for (const key of keyz) units[key] = true
  summary[field] = units
}

export interface SumRow {
  label: string
  labelEnd: string
  sum: Decimal | undefined
}

/** Each sum in every unit that was entered: "8.1 fl oz", "(238 mL)". */
export function toSumItemz(
  kind: UnitTypeItem,
  units: ByName<true> | undefined,
  ui: Ui,
  rows: readonly SumRow[],
): SummaryItem[] {
  const entered = kind.all.filter(({ key }) => units?.[key])
  if (entered.length === 0) return []
  return rows.flatMap(({ label, labelEnd, sum }) => {
    if (!sum) return []
    // rounded first: 1.04 reads "1 glass"
    const texts = entered.map((unit) => unit.format(unit.fromBaseUnit(sum).round(unit.defaultDecimalPlaces), ui))
    return [{ label, labelEnd, value: texts.map((text, i) => (i === 0 ? text : `(${text})`)) }]
  })
}

/** A total and its parts in the wanted unit, else in the first that was entered. */
export function toTrend(
  kind: UnitTypeItem,
  summary: TrackTypeSummary | undefined,
  wanted: TrendUnits | undefined,
  unitField: UnitField,
  [total, ...parts]: [SumField, ...SumField[]],
): SummaryTrend {
  if (!summary?.[total]) return {}
  const unit = wanted?.[unitField] ?? kind.all.find(({ key }) => summary[unitField]?.[key]) ?? kind.base
  const trend: SummaryTrend = { [unitField]: unit }
  for (const field of [total, ...parts]) trend[field] = summary[field] && unit.fromBaseUnit(summary[field])
  return trend
}
