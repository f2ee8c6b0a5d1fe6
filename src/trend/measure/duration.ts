import type { Track } from '~/commons/types'
import { TrackType, type TrackTypeItem } from '~/track/TrackType'
import { MINUTE, minDt } from '~/util/date'
import { Decimal } from '~/util/decimal'
import { duration } from '~/util/format'
import { spanzOfDay } from '../sum/night'
import type { CountedDay, Measure, Sum, TrendContext, Variant } from '../sum/types'
import { bySign } from '../sum/wording'

const durationGraph = {
  trendGraphTypeKey: 'DURATION',
  format: ({ value }) => duration(value.toNumber(), { zero: false }),
  formatDiffDetail({ value }, { label, partialDay }) {
    if (partialDay) return value.eq(0) ? undefined : `Compared to ${label}`
    return `${bySign(value, 'Shorter than', 'Same length as', 'Longer than')} ${label}`
  },
} satisfies Partial<Measure>

/** Time per day: each day gets what lies within it, and within the trend's window. */
export const durationPerDay: Measure = {
  ...durationGraph,
  isPartialDay: true,
  sum: (dayz, options) =>
    divide(
      dayz.flatMap((day) => includeDurationz(day, options)),
      options.divisor,
    ),
}

/** The time of each record within the day's window. */
export function includeDurationz({ day, trackz, untilDt }: CountedDay, { nowDt, window }: TrendContext): number[] {
  const spanz = spanzOfDay(day.beginDt, window)
  return trackz.map((track) => {
    const type: TrackTypeItem = TrackType.byKey[track.trackTypeKey]
    return total(
      spanz.map(({ beginDt, endDt }) => type.totalDuration?.(track, nowDt, beginDt, minDt(endDt, untilDt)) ?? 0),
    )
  })
}

/** The mean of the lengths that the days give; each length weighs the same, whichever day it is of. */
export const averageDuration = (lengthz: (trackz: readonly Track[], context: TrendContext) => number[]): Measure => ({
  ...durationGraph,
  isPartialDay: false,
  sum(dayz, options) {
    const all = dayz.flatMap(({ trackz }) => lengthz(trackz, options))
    return { ...divide(all, all.length), isEmpty: all.length === 0 }
  },
})

const sidez = [
  { colorKey: 'breast', label: 'Left', side: 'left' },
  { colorKey: 'bottle', label: 'Right', side: 'right' },
] as const satisfies readonly (Variant & { side: string })[]

/** Breastfeeding per day, in whole minutes a side. A feed is never cut: nobody knows when its pauses were. */
export const breastDurationPerDay: Measure = {
  ...durationGraph,
  isPartialDay: true,
  sum(dayz, { divisor, nowDt }) {
    const feedz = dayz.flatMap(({ trackz }) =>
      trackz.map((track) => TrackType.byKey['FEED.BREAST'].sideDurations(track, nowDt)),
    )
    const perDay = (ms: number) => Math.round(ms / divisor / MINUTE) * MINUTE
    const partz = sidez.map((variant) => ({ variant, ms: total(feedz.map((feed) => feed[variant.side])) }))
    return {
      value: Decimal(total(partz.map(({ ms }) => perDay(ms))) || perDay(total(partz.map(({ ms }) => ms)))),
      variantz: partz.filter(({ ms }) => ms).map(({ ms, variant }) => ({ variant, value: Decimal(perDay(ms)) })),
    }
  },
}

const total = (values: readonly number[]): number => values.reduce((sum, value) => sum + value, 0)

const divide = (lengthz: readonly number[], divisor: number): Sum => ({
  value: Decimal(divisor ? Math.round(total(lengthz) / divisor) : 0),
  variantz: [],
})
