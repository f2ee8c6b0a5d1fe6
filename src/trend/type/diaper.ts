/*
 * Describes three counts of diapers that share one measure and differ in the records that reach
 * it: all of them, those of the day or those of the night. Within the measure, the flags for pee
 * and poop sort a record into variants for the legend and the graph.
 */
import type { Track } from '~/commons/types'
import { countGraph } from '../measure/count'
import { isDayTrack, isNightTrack } from '../sum/night'
import type { TrendTypeProps } from '../sum/types'

const isWet = (track: Track) => Boolean(track.diaperTypePee)
const isDirty = (track: Track) => Boolean(track.diaperTypePoop)

const diaper = {
  colorKey: 'dandelion',
  colorIconBg: 'dandelionIcon',
  trackGroupKey: 'DIAPER',
  trendGroupKey: 'DIAPER',
  // the legend counts a mixed diaper as dirty and as wet; the graph draws it once, in both colours
  measure: countGraph(
    ['diapers', 'diaper'],
    [
      {
        colorKey: 'diaperDirty',
        label: 'Dirty',
        match: isDirty,
        // Leaves the mixed diaper to the hidden variant below; without this it would be drawn
        // twice.
        matchGraph: (track) => isDirty(track) && !isWet(track),
      },
      {
        colorKey: 'diaperWet',
        halfColorKey: 'diaperDirty',
        hidden: true,
        match: (track) => isWet(track) && isDirty(track),
      },
      { colorKey: 'diaperWet', label: 'Wet', match: isWet, matchGraph: (track) => isWet(track) && !isDirty(track) },
      {
        colorKey: 'diaperDry',
        label: 'Dry',
        // Pee or poop outweighs the dry flag, so a record with both isn't counted as dry too. One
        // with no flag at all fits none of the variants.
        match: (track) => Boolean(track.diaperTypeDry) && !isWet(track) && !isDirty(track),
      },
    ],
  ),
} as const

export const diaperTrendz = {
  DIAPER_COUNT: { ...diaper, label: 'Total Diapers', icon: 'trend/trend_diaper' },
  DIAPER_COUNT_DAY: {
    ...diaper,
    label: 'Daytime Diapers',
    icon: 'trend/trend_day',
    dayNight: 'day',
    matchTrack: isDayTrack,
  },
  DIAPER_COUNT_NIGHT: {
    ...diaper,
    label: 'Nighttime Diapers',
    icon: 'trend/trend_night',
    dayNight: 'night',
    matchTrack: isNightTrack,
  },
} satisfies Record<string, TrendTypeProps>
