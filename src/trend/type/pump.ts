/*
 * Describes three trends over the same pump records: how many, how much and how long. Count and
 * duration need no more than a shared measure, while the amount also says how to read its total
 * and its two sides from a summary.
 */
import { volume } from '~/commons/unit'
import { TrackType } from '~/track/TrackType'
import { countGraph } from '../measure/count'
import { durationPerDay } from '../measure/duration'
import { quantityGraph } from '../measure/quantity'
import type { TrendTypeProps } from '../sum/types'

const pump = {
  colorKey: 'dustyRose',
  colorIconBg: 'dustyRoseIcon',
  trackGroupKey: 'PUMP',
  trendGroupKey: 'PUMP',
} as const

export const pumpTrendz = {
  PUMP_COUNT: {
    ...pump,
    label: 'Pump Sessions',
    icon: 'trend/trend_pumpcount',
    measure: countGraph(['sessions', 'session']),
  },
  PUMP_AMOUNT: {
    ...pump,
    label: 'Amount Pumped',
    icon: 'trend/trend_volume',
    measure: quantityGraph({
      kind: volume,
      trackTypeKey: 'PUMP',
      per: 'day',
      read(summary, pumpVolumeUnit) {
        const sum = TrackType.byKey.PUMP.extractSummaryTrend(summary, { pumpVolumeUnit })
        // Left and right must keep the order of the partz below. They can add up to less than the
        // total, as 140 mL entered for both breasts belong to neither side.
        return { total: sum.pumpVolume, unit: sum.pumpVolumeUnit, partz: [sum.pumpLeftVolume, sum.pumpRightVolume] }
      },
      partz: [
        { colorKey: 'pumpLeft', label: 'Left' },
        { colorKey: 'pumpRight', label: 'Right' },
      ],
      rest: { colorKey: 'pumpUnspecified', label: 'Unspecified', hidden: true },
    }),
  },
  PUMP_DURATION: { ...pump, label: 'Total Pump Hours', icon: 'trend/trend_pump', measure: durationPerDay },
} satisfies Record<string, TrendTypeProps>
