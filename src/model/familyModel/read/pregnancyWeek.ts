/** A pregnancy's records by week, counted from 280 days before the due date. */
import { allTrackTypeKeyz } from '~/commons/keyz'
import type { Track, TrackGroupKey, TrackTypeKey } from '~/commons/types'
import type { SqlFragment } from '~/model/sqlite/Sqlite'
import { stmt } from '~/model/sqlite/statement'
import { TrackType } from '~/track/TrackType'
import { fromDayIndex, toDayIndex } from '~/util/date'
import { range } from '~/util/list'
import { TIMER_MAX_MILLIS } from '../timer'
import { TrackListModel } from './history'
import { ChildReadModel, selectTrackz, type TrackStore } from './ReadModel'

export const PREGNANCY_TOTAL_WEEKS = 40
/** The last week that is shown. */
export const PREGNANCY_LATE_TERM_END_WEEK = 42
export const PREGNANCY_DURATION_DAYS = 280

type WeekKey = Exclude<Extract<TrackTypeKey, `PREGNANCY_${string}`>, 'PREGNANCY_APPOINTMENT'>

/** What a week shows; appointments have a list of their own. */
export const trackTypeKeyz: readonly WeekKey[] = allTrackTypeKeyz.filter(
  (key): key is WeekKey => key.startsWith('PREGNANCY_') && key !== 'PREGNANCY_APPOINTMENT',
)
/** @alias */
export const trackGroupKeyz: readonly TrackGroupKey[] = trackTypeKeyz

const firstDayIndex = (dueDate: Date): number => toDayIndex(dueDate) - PREGNANCY_DURATION_DAYS

/** From the first midnight to the last millisecond. */
export function getStartEndOfPregnancyWeek(dueDate: Date, weekNum: number): [start: Date, end: Date] {
  const day = firstDayIndex(dueDate) + 7 * weekNum
  return [fromDayIndex(day), new Date(fromDayIndex(day + 7).getTime() - 1)]
}

export const getCurrentPregnancyWeek = (dueDate: Date, date: Date | number): number =>
  Math.floor((toDayIndex(date) - firstDayIndex(dueDate)) / 7)

export class TrackPregnancyWeekModel extends TrackListModel {
  static readonly PREGNANCY_TOTAL_WEEKS = PREGNANCY_TOTAL_WEEKS
  static readonly PREGNANCY_LATE_TERM_END_WEEK = PREGNANCY_LATE_TERM_END_WEEK
  static readonly PREGNANCY_DURATION_DAYS = PREGNANCY_DURATION_DAYS
  static readonly getStartEndOfPregnancyWeek = getStartEndOfPregnancyWeek
  static readonly getCurrentPregnancyWeek = getCurrentPregnancyWeek

  readonly weekNum: number
  readonly minDate: Date
  readonly maxDate: Date
  readonly preMinDate: Date

  constructor(
    dbSync: TrackStore,
    childKey: string,
    familyKey: string,
    userKey: string,
    dueDate: Date,
    weekNum: number,
  ) {
    super(dbSync, childKey, familyKey, userKey)
    const [minDate, maxDate] = getStartEndOfPregnancyWeek(dueDate, weekNum)
    this.weekNum = weekNum
    this.minDate = minDate
    this.maxDate = maxDate
    this.preMinDate = new Date(minDate.getTime() - TIMER_MAX_MILLIS)
  }

  protected override query(): SqlFragment {
    return stmt`${selectTrackz} where ${this.ofChild} and beginDt >= ${this.preMinDate.getTime()} and beginDt < ${this.maxDate.getTime()}
      and trackTypeKey in ${trackTypeKeyz}`
  }

  protected override filter(track: Track): boolean {
    const type = TrackType.byKey[track.trackTypeKey]
    return Boolean(type?.inDt(track, this.minDate, this.maxDate) && type.inChild(track, this.childKey))
  }

  protected override debugDetailz(): string[] {
    return [`wk${this.weekNum}`]
  }
}

export interface PregnancyWeekActivity {
  weekNum: number
  trackCount: number
}

/** The weeks in which something was recorded. */
export class TrackPregnancyWeekActivityModel extends ChildReadModel<PregnancyWeekActivity[]> {
  readonly dueDate: Date
  readonly minDate: Date
  readonly maxDate: Date

  constructor(dbSync: TrackStore, childKey: string, familyKey: string, userKey: string, dueDate: Date) {
    super(dbSync, childKey, familyKey, userKey)
    this.dueDate = dueDate
    this.minDate = getStartEndOfPregnancyWeek(dueDate, 0)[0]
    this.maxDate = getStartEndOfPregnancyWeek(dueDate, PREGNANCY_LATE_TERM_END_WEEK)[1]
  }

  protected override async toValue(): Promise<PregnancyWeekActivity[]> {
    const { rows } = await this.dbSync.q<{ beginDt: number }>`select beginDt from trackz
      where ${this.ofChild} and beginDt >= ${this.minDate.getTime()} and beginDt < ${this.maxDate.getTime()} and trackTypeKey in ${trackTypeKeyz}`
    const weekz = rows.map(({ beginDt }) => getCurrentPregnancyWeek(this.dueDate, beginDt))
    return range(PREGNANCY_LATE_TERM_END_WEEK + 1)
      .map((weekNum) => ({ weekNum, trackCount: weekz.filter((week) => week === weekNum).length }))
      .filter(({ trackCount }) => trackCount > 0)
  }

  protected override debugDetailz(): string[] {
    return ['wks', String(this.dueDate.getTime())]
  }
}
