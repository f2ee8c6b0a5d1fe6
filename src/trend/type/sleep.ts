/*
 * Describes the sleep trends, which treat a sleep in different ways. The totals of day and night
 * cut it at the borders of the night, while nap length and longest sleep take it whole. The wake
 * window turns the view round and measures the gaps between sleeps.
 */
import type { Track } from '~/commons/types'
import { TrackType } from '~/track/TrackType'
import { duration } from '~/util/date'
import { sortBy } from '~/util/list'
import { countGraph } from '../measure/count'
import { averageDuration, durationPerDay, includeDurationz } from '../measure/duration'
import { toGapz } from '../sum/gapz'
import { isDayTrack, isNight, toSlicez } from '../sum/night'
import type { TrendContext, TrendTypeProps } from '../sum/types'

const { SLEEP } = TrackType.byKey

const sleep = {
  colorKey: 'softBlue',
  colorIconBg: 'softBlueIcon',
  trackGroupKey: 'SLEEP',
  trendGroupKey: 'SLEEP',
} as const

/** Cuts each sleep at the borders of the night. */
const inWindow = {
  ...sleep,
  measure: durationPerDay,
  // Measures the one sleep by itself and keeps it if any part lies in the window on that day. A
  // sleep from 18:00 to 02:00 thus counts in the daytime and at night.
  matchTrack: (track, context, day) => includeDurationz({ day, trackz: [track] }, context).some((ms) => ms > 0),
  toSlicez,
} satisfies Partial<TrendTypeProps>

const nap = { ...sleep, dayNight: 'day', matchTrack: isDayTrack } as const

/**
 * A sleep still running is measured up to now: at noon, 45 minutes and the 30 since 11:30 average
 * 37.
 */
const wholeLength = averageDuration((trackz, { nowDt }) => trackz.map((track) => SLEEP.totalDuration(track, nowDt)))

/**
 * toWakeWindowz is used here before its place in the code, which works only because function
 * declarations are hoisted.
 */
export const sleepTrendz = {
  SLEEP_DURATION: { ...sleep, label: 'Total Sleep', icon: 'trend/trend_sleep', measure: durationPerDay },
  SLEEP_DURATION_DAY: { ...inWindow, label: 'Daytime Sleep', icon: 'trend/trend_day', dayNight: 'day' },
  SLEEP_DURATION_NIGHT: { ...inWindow, label: 'Nighttime Sleep', icon: 'trend/trend_night', dayNight: 'night' },
  SLEEP_MAX_DURATION: {
    ...sleep,
    label: 'Longest Sleep',
    icon: 'trend/trend_sleepmax',
    // The minus puts the longest first. Without sleeps the result is undefined.
    pickTrack: (trackz, { nowDt }) => sortBy(trackz, (track) => -SLEEP.totalDuration(track, nowDt))[0],
    measure: wholeLength,
  },
  SLEEP_COUNT_DAY: {
    ...nap,
    label: 'Daytime Naps',
    icon: 'trend/trend_sleepcount',
    measure: countGraph(['naps', 'nap']),
  },
  SLEEP_PER_DURATION: { ...nap, label: 'Daytime Nap Length', icon: 'trend/trend_sleepper', measure: wholeLength },
  SLEEP_PER_GAP_DURATION_DAY: {
    ...sleep,
    label: 'Wake Window',
    icon: 'trend/trend_sleeppergapduration',
    dayNight: 'day',
    measure: averageDuration(toWakeWindowz),
  },
} satisfies Record<string, TrendTypeProps>

/** The time awake between a day's sleeps. Waking and falling asleep again within the night is none. */
function toWakeWindowz(trackz: readonly Track[], context: TrendContext): number[] {
  const { nowDt } = context
  // A running sleep ends now, so no gap follows it. On April 1 the gap from 2:00 to 2:30 is
  // dropped as night; 2h 30m and 1h 45m remain, on average 2h 7m.
  return toGapz(
    trackz.map((track) => ({ beginDt: track.beginDt, endDt: SLEEP.getEndDtWithMax(track, nowDt) ?? nowDt })),
  )
    .filter(({ beginDt, endDt }) => !isNight(beginDt, context) || !isNight(endDt, context))
    .map(({ beginDt, endDt }) => duration(beginDt, endDt))
}
