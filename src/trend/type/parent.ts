/*
 * Describes the trends of a parent's own records: sleep as a duration per day and drinks as a
 * volume per day. Sleep is switched on by its track group and drinks by their track type, but both
 * belong to the section PARENT.
 */
import { volumeDrink } from '~/commons/unit'
import { TrackType } from '~/track/TrackType'
import { durationPerDay } from '../measure/duration'
import { quantityGraph } from '../measure/quantity'
import type { TrendTypeProps } from '../sum/types'

export const parentTrendz = {
  PARENT_SLEEP_DURATION: {
    label: 'Total Sleep',
    icon: 'trend/trend_parentsleep',
    colorKey: 'cornflower',
    colorIconBg: 'softBlueIcon',
    trackGroupKey: 'PARENT_SLEEP',
    trendGroupKey: 'PARENT',
    measure: durationPerDay,
  },
  PARENT_DRINK_AMOUNT: {
    label: 'Total Hydration',
    icon: 'trend/trend_parentdrink',
    colorKey: 'softBlue',
    trackTypeKey: 'PARENT_DRINK',
    trendGroupKey: 'PARENT',
    measure: quantityGraph({
      kind: volumeDrink,
      trackTypeKey: 'PARENT_DRINK',
      per: 'day',
      // Returns no partz, since a drink has just one volume.
      read(summary, parentDrinkVolumeUnit) {
        const sum = TrackType.byKey.PARENT_DRINK.extractSummaryTrend(summary, { parentDrinkVolumeUnit })
        return { total: sum.parentDrinkVolume, unit: sum.parentDrinkVolumeUnit }
      },
    }),
  },
} satisfies Record<string, TrendTypeProps>
