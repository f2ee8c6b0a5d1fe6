import type { DiffInfo, GraphItem, VariantInfo } from './sum/types'

/** "2.5 diapers per day" */
export const toHeadline = ({ current: { amount, amountTypeLabel } }: GraphItem): string =>
  amountTypeLabel ? `${amount} ${amountTypeLabel}` : amount

/** Nothing while it is read. Where records are missing on this device, none isn't an amount yet. */
export const toKnown = (item: GraphItem | undefined, isPartial: boolean | undefined): GraphItem | undefined =>
  isPartial && !item?.current.amountValue ? undefined : item

export const toLegend = (variantz: readonly VariantInfo[]): VariantInfo[] => variantz.filter(({ hidden }) => !hidden)

/** What the arrow beside a difference says. */
export const describeChange = ({ amountLabeled, amountValue }: DiffInfo): string =>
  `${amountValue > 0 ? 'Up' : 'Down'} ${amountLabeled}`

/** An amount, its parts and its change, for those who can't see them. */
export function describeItem(item: GraphItem): string {
  const { diff, variantz } = item
  const partz = toLegend(variantz).flatMap(({ amount, label }) => (amount ? `${label} ${amount}` : []))
  return [[toHeadline(item), ...partz].join(', '), diff?.hasArrow && describeChange(diff), diff?.detail]
    .filter(Boolean)
    .join('. ')
}
