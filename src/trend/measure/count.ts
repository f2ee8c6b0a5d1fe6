/*
 * Builds the measure for trends that count records. Its sum puts the records of the given days
 * together and divides their number by the divisor, in total or by variant, and the format
 * functions put the result into words.
 */
import type { Track } from '~/commons/types'
import { char } from '~/util/char'
import { Decimal } from '~/util/decimal'
import { number, plural } from '~/util/format'
import type { Measure, Variant, VariantSum } from '../sum/types'
import { moreOrFewer } from '../sum/wording'

/** Records per day. A record over midnight counts on both days. */
export function countGraph([many, one]: readonly [string, string], variantInfoz?: readonly Variant[]): Measure {
  const format: Measure['format'] = ({ value }, { locale }) => number(value, { locale, maxFrac: 1 })
  return {
    trendGraphTypeKey: 'PILL',
    isPartialDay: true,
    variantInfoz,
    sum(dayz, { divisor }) {
      const trackz = dayz.flatMap(({ trackz }) => trackz)
      const perDay = (counted: readonly Track[]) => Decimal(counted.length / divisor).round(1)
      if (!variantInfoz) return { value: perDay(trackz), variantz: [] }
      // One record in each of two variants over 7 days gives 0.1 + 0.1 = 0.2, though 2 / 7 alone
      // would round to 0.3.
      const variantz = variantInfoz.flatMap((variant): (VariantSum & { value: Decimal })[] => {
        const own = trackz.filter((track) => variant.match?.(track))
        // Narrows the variant's own records, so that one matching two variants can be listed under
        // both but drawn once.
        const valueGraph = variant.matchGraph && perDay(own.filter(variant.matchGraph))
        return own.length > 0 ? [{ variant, value: perDay(own), valueGraph }] : []
      })
      // the sum of the rounded parts, so that the parts that are shown add up to it
      return { value: variantz.reduce((sum, part) => sum.plus(part.valueGraph ?? part.value), Decimal(0)), variantz }
    },
    format,
    formatLabeled: (quantity, ui) => format(quantity, ui) + char.nbsp + plural(quantity.value.toNumber(), many, one),
    formatDiffDetail: ({ value }, period) => moreOrFewer(value, many, period),
  }
}
