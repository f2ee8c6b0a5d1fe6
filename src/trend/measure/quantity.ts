import type { Track } from '~/commons/types'
import type { UnitItem, UnitTypeItem } from '~/commons/unit'
import { TrackType, type TrackTypeItem } from '~/track/TrackType'
import type { TrackTypeSummary } from '~/track/types'
import { Decimal } from '~/util/decimal'
import type { Measure, Variant, VariantSum } from '../sum/types'
import { moreOrFewer } from '../sum/wording'

interface Volumez {
  total?: Decimal
  unit?: UnitItem
  /** One for each of the measure's `partz`. */
  partz?: (Decimal | undefined)[]
}

export interface QuantityProps {
  kind: UnitTypeItem
  /** Whose sum the records go into: the bottle of a combined feed is summed as a bottle. */
  trackTypeKey: 'FEED.BOTTLE' | 'PUMP' | 'PARENT_DRINK'
  /** The volumes of a sum, in the wanted unit or else in the first one that was entered. */
  read(summary: TrackTypeSummary, unit: UnitItem | undefined): Volumez
  per: 'day' | 'record'
  partz?: readonly Variant[]
  /** What is left of the total beside the parts. */
  rest?: Variant
  /** The colours of records that belong to several parts. */
  mixed?: Variant
}

/** A volume per day or per record, in one unit whichever ones were entered. */
export function quantityGraph({ kind, mixed, partz = [], per, read, rest, trackTypeKey }: QuantityProps): Measure {
  const type: TrackTypeItem = TrackType.byKey[trackTypeKey]
  const toSummary = (trackz: readonly Track[], nowDt: Date) =>
    trackz.reduce<TrackTypeSummary>((sum, track) => type.reduceSummary(sum, track, nowDt) ?? sum, {})
  return {
    trendGraphTypeKey: 'BAR',
    isPartialDay: per === 'day',
    variantInfoz: [...partz, rest, mixed].filter((variant) => variant !== undefined),
    sum(dayz, { divisor, nowDt, valueUnit }) {
      const trackz = dayz.flatMap(({ trackz }) => trackz)
      const { total, unit = valueUnit ?? kind.base, partz: volumez = [] } = read(toSummary(trackz, nowDt), valueUnit)
      const share = (volume: Decimal) => volume.div(per === 'day' ? divisor : trackz.length).round(EXACT_PLACES)
      const variantz = partz.flatMap((variant, at): VariantSum[] => {
        const volume = volumez[at]
        return volume ? [{ variant, value: share(volume) }] : []
      })
      if (rest) {
        const left = total && volumez.reduce<Decimal>((left, volume) => left.minus(volume ?? 0), total)
        // the total of a bottle in two units is rounded, and may be a little less than its parts
        variantz.push({ variant: rest, value: left && share(left.lt(0) ? Decimal(0) : left) })
      }
      const isEmpty = per === 'record' && trackz.length === 0
      return { value: total ? share(total) : Decimal(0), valueUnit: unit, variantz, isEmpty }
    },
    format({ value, valueUnit = kind.base }, ui) {
      // rounded first: 1.04 reads "1 glass"
      return valueUnit.format(value.round(valueUnit.defaultDecimalPlaces), ui)
    },
    formatDiffDetail: ({ value, valueUnit = kind.base }, period) =>
      moreOrFewer(value, valueUnit.labelPlural?.[0] ?? valueUnit.label, period),
  }
}

/** Sums are kept in ounces. Behind these places lies only what converting leaves, by which 60 + 60 mL would differ from 120. */
const EXACT_PLACES = 12
