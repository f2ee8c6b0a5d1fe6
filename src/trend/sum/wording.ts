/** Amounts and their differences in words. */
import type { Ui } from '~/ui/uiConfig'
import { char } from '~/util/char'
import { Decimal } from '~/util/decimal'
import type { AmountInfo, ComparedPeriod, DiffInfo, Measure, Quantity, Sum, VariantInfo } from './types'

export const sameTimeYesterday: ComparedPeriod = { label: 'the same time yesterday', partialDay: true }

export const previousPeriod = (dayCount: number): ComparedPeriod => ({
  label: dayCount === 1 ? 'yesterday' : `the previous ${dayCount}${char.nbsp}days`,
  partialDay: false,
})

export const ownAverage = (dayCount: number): ComparedPeriod => ({
  label: `the ${dayCount}${char.nbsp}day average`,
  partialDay: false,
})

export const bySign = (value: Decimal, less: string, same: string, more: string): string =>
  value.lt(0) ? less : value.gt(0) ? more : same

/** "Fewer diapers than yesterday" */
export function moreOrFewer(diff: Decimal, things: string, { label, partialDay }: ComparedPeriod): string {
  const than = partialDay ? 'compared to' : bySign(diff, 'than', 'as', 'than')
  return `${bySign(diff, 'Fewer', 'Same', 'More')} ${things} ${than} ${label}`
}

const formatLabeled = (measure: Measure, quantity: Quantity, ui: Ui): string =>
  (measure.formatLabeled ?? measure.format)(quantity, ui)

export const toAmountInfo = (
  measure: Measure,
  sum: Sum,
  amountTypeLabel: AmountInfo['amountTypeLabel'],
  ui: Ui,
): AmountInfo =>
  sum.isEmpty
    ? { amount: char.ndash, amountValue: 0 }
    : { amount: formatLabeled(measure, sum, ui), amountTypeLabel, amountValue: sum.value.toNumber() }

export function toDiffInfo(measure: Measure, sum: Sum, other: Sum, period: ComparedPeriod, ui: Ui): DiffInfo {
  const value = sum.value.minus(other.value)
  const size = { value: value.abs(), valueUnit: sum.valueUnit }
  const amount = measure.format(size, ui)
  return {
    amount,
    amountLabeled: formatLabeled(measure, size, ui),
    amountValue: value.toNumber(),
    detail: measure.formatDiffDetail({ ...size, value }, period),
    hasArrow: amount !== measure.format({ ...size, value: Decimal(0) }, ui),
    partialDay: period.partialDay,
  }
}

export const toVariantInfoz = (measure: Measure, { valueUnit, variantz }: Sum, ui: Ui): VariantInfo[] =>
  variantz.map(({ value, valueGraph, variant: { colorKey, halfColorKey, hidden, label } }) => ({
    colorKey,
    halfColorKey,
    hidden,
    label,
    amount: value && measure.format({ value, valueUnit }, ui),
    amountValue: value?.toNumber() ?? 0,
    amountValueGraph: valueGraph?.toNumber(),
  }))
