/** The records of a profile by day, for all trends: the last 28 days, so that two weeks have two weeks before them. */
import type { Track, TrackGroupKey } from '~/commons/types'
import { firstDtzByType } from '~/model/familyModel/read/latest'
import { ChildReadModel, dayTag, selectTrackz, type TrackStore } from '~/model/familyModel/read/ReadModel'
import { TIMER_MAX_MILLIS } from '~/model/familyModel/timer'
import { stmt } from '~/model/sqlite/statement'
import { TrackType, type TrackTypeItem } from '~/track/TrackType'
import { fromDayIndex, minDt, toDayIndex } from '~/util/date'
import { range } from '~/util/list'
import type { FirstDtz, TrendDay, TrendTrackInfo } from './TrendDay'
import { TrendTimePeriod } from './timePeriod'

const DAY_COUNT = 2 * Math.max(...TrendTimePeriod.all.map(({ dayCount }) => dayCount))

/** Newest day first. One model serves one calendar day. */
export class TrackTrendModel extends ChildReadModel<TrendDay[]> {
  readonly minDt: Date
  readonly maxDt: Date
  readonly preMinDt: Date
  // an unchanged record is the same object, and so keeps its info
  private readonly infoz = new WeakMap<Track, TrendTrackInfo>()

  constructor(dbSync: TrackStore, beginOfToday: Date, childKey: string, familyKey: string, userKey: string) {
    super(dbSync, childKey, familyKey, userKey)
    const tomorrow = toDayIndex(beginOfToday) + 1
    this.maxDt = fromDayIndex(tomorrow)
    this.minDt = fromDayIndex(tomorrow - DAY_COUNT)
    this.preMinDt = new Date(this.minDt.getTime() - TIMER_MAX_MILLIS)
  }

  protected override async toValue(): Promise<TrendDay[]> {
    const [trackz, firstDtz] = await Promise.all([
      this.readTrackz(stmt`${selectTrackz}
        where ${this.ofChild} and beginDt >= ${this.preMinDt.getTime()} and beginDt < ${this.maxDt.getTime()}`),
      this.readFirstDtz(),
    ])
    const today = toDayIndex(this.maxDt) - 1
    const dayz = range(DAY_COUNT).map((i): TrendDay => {
      const dayIndex = today - i
      return {
        key: String(dayIndex),
        dayIndex,
        beginDt: fromDayIndex(dayIndex),
        endDt: fromDayIndex(dayIndex + 1),
        firstDtz,
        trackInfoz: [],
      }
    })
    for (const track of trackz.toReversed()) {
      if (!this.counts(track)) continue
      const info = this.toInfo(track)
      // a span that never ends must not be walked to its end
      for (let di = Math.max(info.beginDi, today - DAY_COUNT + 1); di <= Math.min(info.endDi, today); di++)
        dayz[today - di]?.trackInfoz.push(info)
    }
    return dayz
  }

  private async readFirstDtz(): Promise<FirstDtz> {
    const { rows } = await this.dbSync.q<{
      type: string
      beginDt: number | null
    }>`${firstDtzByType(this.familyKey, this.childKey)}`
    const firstDtz: { [K in TrackGroupKey]?: Date } = {}
    for (const { beginDt, type } of rows) {
      const group = type.split('.')[0] as TrackGroupKey
      if (beginDt !== null) firstDtz[group] = minDt(firstDtz[group], new Date(beginDt))
    }
    return firstDtz
  }

  private counts(track: Track): boolean {
    const type = TrackType.byKey[track.trackTypeKey]
    return Boolean(type?.inChild(track, this.childKey) && type.inDt(track, this.minDt, this.maxDt))
  }

  private toInfo(track: Track): TrendTrackInfo {
    const type: TrackTypeItem = TrackType.byKey[track.trackTypeKey]
    const { beginDt, endDt } = type.getDtz(track)
    // a sleep lasts no longer than its time is counted: one with an end in the far future would be a nap on every day
    const lastDt = type.getEndDtWithMax?.(track, endDt) ?? endDt
    // a sleep until midnight has no part in the day that begins then
    const endDi = toDayIndex(lastDt > beginDt ? Number(lastDt) - 1 : lastDt)
    const info = this.infoz.get(track) ?? { track, beginDi: toDayIndex(beginDt), endDi }
    this.infoz.set(track, info)
    return info
  }

  protected override debugDetailz(): string[] {
    return [`${dayTag(this.minDt)}-${dayTag(this.maxDt)}`]
  }
}
