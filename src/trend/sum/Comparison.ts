/*
 * Counts a trend's records over a current and a previous period, sums both with the trend's
 * measure, and turns the sums into the amounts, differences and day columns of a headline or a
 * graph. The constructor works in a fixed order: context and firstDt come first because counting
 * and summing read them, then the days, then the current sum, whose unit the previous one takes
 * over. toHeadline and toGraph only read these fields, and toGraph sums single days again for its
 * columns.
 */
import { ttKeyToTgKey } from '~/commons/keyz'
import type { Track } from '~/commons/types'
import type { UnitItem } from '~/commons/unit'
import type { TrendDay } from '~/model/trend/TrendDay'
import type { TrendSelection } from '~/model/trend/timePeriod'
import type { Ui } from '~/ui/uiConfig'
import { includeTimePartial } from './night'
import { extractPartialDayCount, untilSameTime } from './partialDay'
import type {
  ComparedPeriod,
  CountedDay,
  DiffInfo,
  GraphDay,
  GraphItem,
  GraphTrackInfo,
  Sum,
  TrendContext,
  TrendGraph,
  TrendOptions,
  TrendTypeProps,
} from './types'
import { ownAverage, previousPeriod, sameTimeYesterday, toAmountInfo, toDiffInfo, toVariantInfoz } from './wording'

interface PeriodSum extends Sum {
  /** False when all of it lies before the first record: no other amount is held against that. */
  hasBegun: boolean
}

/** What an amount is held against. */
interface Reference {
  sum: PeriodSum
  /**
   * Only picks the label of the amount; the sum is already divided.
   */
  dayCount: number
  period: ComparedPeriod
}

/** One trend's current period beside its previous one. */
export class Comparison {
  private readonly type: TrendTypeProps
  private readonly ui: Ui
  private readonly context: TrendContext
  private readonly dayCount: number
  /** Of the trend's group, whatever kind it is of: a day of breastfeeds is one without bottles. */
  private readonly firstDt: Date | undefined
  /** Both periods, newest first. */
  private readonly dayz: CountedDay[]
  private readonly current: PeriodSum
  private readonly prev: PeriodSum

  constructor(type: TrendTypeProps, selection: TrendSelection, nowDt: Date, ui: Ui, { nightBeginEnd }: TrendOptions) {
    this.type = type
    this.ui = ui
    // Without dayNight the window stays undefined, which spanzOfDay takes as the whole day.
    this.context = { nightBeginEnd, nowDt, window: type.dayNight && includeTimePartial(type.dayNight, nightBeginEnd) }
    this.dayCount = selection.dayCount
    const group = type.trackGroupKey ?? ttKeyToTgKey(type.trackTypeKey ?? '')
    // When this is undefined, no period counts as begun and no difference is shown.
    this.firstDt = group && selection.currentDayz[0]?.firstDtz[group]
    // Newest first matters twice: the slices below split at dayCount, and count lets the newest
    // day that picks a record keep it.
    this.dayz = this.count([...selection.currentDayz, ...selection.prevDayz])
    this.current = this.sum(this.dayz.slice(0, this.dayCount))
    // one trend shows one unit, which the current period picks
    this.prev = this.sum(this.dayz.slice(this.dayCount), this.current.valueUnit)
  }

  toHeadline(): GraphItem {
    const { current, dayCount, dayz, prev } = this
    // The whole previous period. For a single partial day it serves only diffGraph, while the
    // headline compares with yesterday cut at the same time, so that a morning is not held against
    // a full day.
    const before = { sum: prev, dayCount, period: previousPeriod(dayCount) }
    if (dayCount > 1 || !this.type.measure.isPartialDay) return this.toItem(current, dayCount, before)
    const soFar = dayz.slice(1).map((day) => untilSameTime(day, this.context.nowDt))
    return {
      ...this.toItem(current, 1, { sum: this.sum(soFar, current.valueUnit), dayCount, period: sameTimeYesterday }),
      diffGraph: this.toDiff(current, before),
    }
  }

  toGraph(): TrendGraph {
    const { current, dayCount, prev, type } = this
    const headline = this.toHeadline()
    // Without a reference this item has neither prev nor diff.
    const prevGraphItem = this.toItem(prev, dayCount)
    const counted = new Set(this.dayz.flatMap(({ trackz }) => trackz))
    const toDayItem = (day: CountedDay, at: number): GraphItem => {
      if (dayCount === 1) return at === 0 ? headline : prevGraphItem
      // Each day is held against its own period: with a dayCount of 7, days 0 to 6 against the
      // current average and 7 to 13 against the previous one.
      const average = { sum: at < dayCount ? current : prev, dayCount, period: ownAverage(dayCount) }
      return this.toItem(this.sum([day], current.valueUnit), 1, average)
    }
    const dayz = this.dayz.map(
      (day, at): GraphDay => ({
        ...toDayItem(day, at),
        key: day.day.key,
        dayIndex: day.day.dayIndex,
        colorKey: type.colorKey,
        // a picked record shows as counted on every day that it touches
        trackInfoz: this.toTrackInfoz(day.day, type.pickTrack ? counted : new Set(day.trackz)),
      }),
    )
    // The set keeps a record that lies in two days once, at its place in the newer day.
    const trackz = [...new Set(this.dayz.flatMap(({ trackz }) => trackz.toReversed()))]
    const { trendGraphTypeKey } = type.measure
    return { ...headline, colorKey: type.colorKey, trendGraphTypeKey, dayz, prevGraphItem, trackz }
  }

  /**
   * The trend's own function wins, then the type key; the group key decides only when neither is
   * given.
   */
  private displayTrack(track: Track): boolean {
    const { displayTrack, trackGroupKey, trackTypeKey } = this.type
    if (displayTrack) return displayTrack(track)
    return trackTypeKey ? track.trackTypeKey === trackTypeKey : track.trackGroupKey === trackGroupKey
  }

  /**
   * With pickTrack a day keeps at most one record, and a picked one is no candidate for the older
   * days that follow, so a sleep over midnight is not counted twice.
   */
  private count(dayz: readonly TrendDay[]): CountedDay[] {
    const { matchTrack, pickTrack } = this.type
    const picked = new Set<Track>()
    return dayz.map((day) => {
      const trackz = day.trackInfoz
        .map(({ track }) => track)
        .filter((track) => this.displayTrack(track) && !picked.has(track))
        .filter((track) => matchTrack?.(track, this.context, day) ?? true)
      if (!pickTrack) return { day, trackz }
      const track = pickTrack(trackz, this.context)
      if (track) picked.add(track)
      return { day, trackz: track ? [track] : [] }
    })
  }

  private sum(dayz: readonly CountedDay[], valueUnit?: UnitItem): PeriodSum {
    const { context, firstDt } = this
    // A day has begun when the first record lies before its end, or before untilDt where the day
    // is cut. Only such days go into the divisor, so days before the first record do not pull the
    // average down, while the measure still receives all the days.
    const begun = dayz.filter(({ day, untilDt = day.endDt }) => firstDt && firstDt < untilDt).map(({ day }) => day)
    const divisor = extractPartialDayCount(begun, context)
    return { ...this.type.measure.sum(dayz, { ...context, divisor, valueUnit }), hasBegun: begun.length > 0 }
  }

  private toDiff(sum: PeriodSum, { period, sum: other }: Reference): DiffInfo | undefined {
    // A measure that leaves isEmpty unset counts as filled, so a daily amount of 0 is still
    // compared.
    const isKnown = [sum, other].every(({ hasBegun, isEmpty }) => hasBegun && !isEmpty)
    return isKnown ? toDiffInfo(this.type.measure, sum, other, period, this.ui) : undefined
  }

  /**
   * The reference's amount is given even where toDiff finds nothing to compare.
   */
  private toItem(sum: PeriodSum, dayCount: number, reference?: Reference): GraphItem {
    const { type, ui } = this
    const { measure } = type
    return {
      current: toAmountInfo(measure, sum, this.toAmountTypeLabel(dayCount), ui),
      variantz: toVariantInfoz(measure, sum, ui),
      ...(reference && {
        prev: toAmountInfo(measure, reference.sum, this.toAmountTypeLabel(reference.dayCount), ui),
        diff: this.toDiff(sum, reference),
      }),
    }
  }

  private toAmountTypeLabel(dayCount: number): 'average' | 'per day' | undefined {
    if (this.type.measure.isPartialDay) return dayCount > 1 ? 'per day' : undefined
    // one day's pick is one record, not an average
    return this.type.pickTrack && dayCount === 1 ? undefined : 'average'
  }

  private toTrackInfoz(day: TrendDay, counted: ReadonlySet<Track>): GraphTrackInfo[] {
    const { measure, toSlicez } = this.type
    return day.trackInfoz
      .filter(({ track }) => this.displayTrack(track))
      .map((info) => {
        const { track } = info
        // The first variant that matches gives the colours, by matchGraph where there is one; a
        // record without a variant keeps what info holds.
        const variant = measure.variantInfoz?.find(({ match, matchGraph }) => (matchGraph ?? match)?.(track))
        return {
          ...info,
          include: counted.has(track),
          ...(variant && { colorKey: variant.colorKey, halfColorKey: variant.halfColorKey }),
          slicez: toSlicez?.(track, this.context),
        }
      })
  }
}
