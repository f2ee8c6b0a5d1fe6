/*
 * Describes the feed trends as data: each entry says which records it concerns and which measure
 * turns them into a graph. Counts and gaps cover the whole group, while breast and bottle trends
 * start from withCombo and take in combined feeds. Durations are worked out from the records,
 * whereas bottle volumes are read from a summary through bottleVolume.
 */
import type { Track, TrackTypeKey } from '~/commons/types'
import { volume } from '~/commons/unit'
import { TrackType } from '~/track/TrackType'
import type { ColorKey } from '~/ui/palette'
import { beginOfMinute, duration } from '~/util/date'
import { countGraph } from '../measure/count'
import { averageDuration, breastDurationPerDay } from '../measure/duration'
import { type QuantityProps, quantityGraph } from '../measure/quantity'
import { toGapz } from '../sum/gapz'
import { isDayTrack, isNightTrack } from '../sum/night'
import type { TrendTypeProps, Variant } from '../sum/types'

const feed = { colorKey: 'sunnyYellow', colorIconBg: 'sunnyYellowIcon', trendGroupKey: 'FEED' } as const

/** A combined feed is a breastfeed and a bottle, too. */
const withCombo = (trackTypeKey: TrackTypeKey) => ({
  ...feed,
  trackTypeKey,
  // trackTypeKey decides whether the trend is offered, this which records it shows. The combo of
  // March 31 thus gives its 10 minutes to the breast and its 60 mL to the bottle.
  displayTrack: (track: Track) => track.trackTypeKey === trackTypeKey || track.trackTypeKey === 'FEED.COMBO',
})
const breast = withCombo('FEED.BREAST')
const bottle = withCombo('FEED.BOTTLE')

const ofType = (trackTypeKey: TrackTypeKey, colorKey: ColorKey): Variant => ({
  colorKey,
  label: TrackType.byKey[trackTypeKey].label,
  // Unlike withCombo, this is strict: a combo has its own variant, and would otherwise count as up
  // to three sessions.
  match: (track) => track.trackTypeKey === trackTypeKey,
})

/**
 * Both flags must agree, and a missing one is false. The four combinations used for the bottle
 * graph therefore exclude each other, and each bottle fits exactly one.
 */
const holds = (milk: boolean, formula: boolean) => (track: Track) =>
  Boolean(track.bottleTypeBreastMilk) === milk && Boolean(track.bottleTypeFormula) === formula

/**
 * The daily total and the bottle size share this and differ in per, which each has to add.
 */
const bottleVolume: Omit<QuantityProps, 'per'> = {
  kind: volume,
  trackTypeKey: 'FEED.BOTTLE',
  // The unit is taken from the result together with the volumes, so that number and unit belong
  // together.
  read(summary, feedBottleVolumeUnit) {
    const sum = TrackType.byKey['FEED.BOTTLE'].extractSummaryTrend(summary, { feedBottleVolumeUnit })
    // Only the position ties these to their labels: breast milk first, then formula, as in the
    // partz of FEED_BOTTLE_AMOUNT. A volume of no kind, like the 100 mL of March 25, is in the
    // total alone.
    const partz = [sum.feedBottleBreastMilkVolume, sum.feedBottleFormulaVolume]
    return { total: sum.feedBottleVolume, unit: sum.feedBottleVolumeUnit, partz }
  },
}

export const feedTrendz = {
  FEED_COUNT: {
    ...feed,
    label: 'Feed Sessions',
    icon: 'trend/trend_feedcount',
    trackGroupKey: 'FEED',
    measure: countGraph(
      ['sessions', 'session'],
      [
        ofType('FEED.BREAST', 'breast'),
        ofType('FEED.BOTTLE', 'bottle'),
        ofType('FEED.SOLID', 'solids'),
        ofType('FEED.COMBO', 'combo'),
      ],
    ),
  },
  FEED_BREAST_DURATION: {
    ...breast,
    label: 'Total Breastfeed Hours',
    labelShort: 'Total BF Hours',
    icon: 'trend/trend_feedbreast',
    measure: breastDurationPerDay,
  },
  FEED_BREAST_DURATION_DAY: {
    ...breast,
    label: 'Daytime Breastfeed Hours',
    labelShort: 'Daytime BF Hours',
    icon: 'trend/trend_day',
    dayNight: 'day',
    matchTrack: isDayTrack,
    measure: breastDurationPerDay,
  },
  FEED_BREAST_DURATION_NIGHT: {
    ...breast,
    label: 'Nighttime Breastfeed Hours',
    labelShort: 'Nighttime BF Hours',
    icon: 'trend/trend_night',
    dayNight: 'night',
    matchTrack: isNightTrack,
    measure: breastDurationPerDay,
  },
  FEED_BREAST_PER_DURATION: {
    ...breast,
    label: 'Breastfeed Session Length',
    labelShort: 'BF Session Length',
    icon: 'trend/trend_feedbreast',
    measure: averageDuration((trackz, { nowDt }) =>
      trackz.map((track) => TrackType.byKey['FEED.BREAST'].totalDuration(track, nowDt)),
    ),
  },
  FEED_BOTTLE_AMOUNT: {
    ...bottle,
    label: 'Amount Bottlefed',
    icon: 'trend/trend_feedbottle',
    measure: quantityGraph({
      ...bottleVolume,
      per: 'day',
      partz: [
        { colorKey: 'breast', label: 'Breast Milk', match: holds(true, false) },
        { colorKey: 'bottle', label: 'Formula', match: holds(false, true) },
      ],
      rest: { colorKey: 'combo', label: 'Unspecified', match: holds(false, false) },
      mixed: { colorKey: 'breast', halfColorKey: 'bottle', hidden: true, match: holds(true, true) },
    }),
  },
  FEED_BOTTLE_PER_AMOUNT: {
    ...bottle,
    label: 'Bottle Size',
    icon: 'trend/trend_feedbottlesize',
    measure: quantityGraph({ ...bottleVolume, per: 'record' }),
  },
  FEED_PER_GAP_DURATION: {
    ...feed,
    label: 'Time Between Feedings',
    labelShort: 'Time Btwn Feedings',
    icon: 'trend/trend_feedpergapduration',
    trackGroupKey: 'FEED',
    measure: averageDuration((trackz) => {
      // a breast and a bottle that were entered in the same minute are one feeding
      const minutez = trackz.map(({ beginDt }) => beginOfMinute(beginDt))
      // Begin and end are the same moment, so a gap runs from begin to begin and the length of a
      // feed doesn't shorten it. Feeds at 6:00, 9:00 and 11:48 give 3h and 2h 48m, on average 2h
      // 54m.
      return toGapz(minutez.map((dt) => ({ beginDt: dt, endDt: dt }))).map((gap) => duration(gap.beginDt, gap.endDt))
    }),
  },
} satisfies Record<string, TrendTypeProps>
