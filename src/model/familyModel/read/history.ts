/** Lists of past records. */
import type { Track, TrackTypeKey } from '~/commons/types'
import type { SqlFragment } from '~/model/sqlite/Sqlite'
import { stmt } from '~/model/sqlite/statement'
import { TrackGroup } from '~/track/TrackGroup'
import { TrackType } from '~/track/TrackType'
import { addDays, fromDayIndex } from '~/util/date'
import { isAbsent } from '~/util/maybe'
import { TIMER_MAX_MILLIS } from '../timer'
import { ChildReadModel, dayTag, FamilyReadModel, oldestFirst, selectTrackz, type TrackStore } from './ReadModel'

const CHUNK_DAYS = 14

/** A query, and which of its records count. */
export abstract class TrackListModel extends ChildReadModel<Track[]> {
  protected readonly order?: typeof oldestFirst

  protected abstract query(): SqlFragment

  protected filter(_track: Track): boolean {
    return true
  }

  protected override async toValue(): Promise<Track[]> {
    return (await this.readTrackz(this.query(), this.order)).filter((track) => this.filter(track))
  }
}

/** The first day of the chunk that holds a day. */
function toChunkDayIndex(dayIndex: number): number
function toChunkDayIndex(dayIndex: number | null | undefined): number | null
function toChunkDayIndex(dayIndex: number | null | undefined): number | null {
  return isAbsent(dayIndex) ? null : Math.floor(dayIndex / CHUNK_DAYS) * CHUNK_DAYS
}

/** 14 days of the history, with the timers that reach into them. Screens load one chunk after the other. */
export class TrackHistoryChunkModel extends TrackListModel {
  static readonly toChunkDayIndex = toChunkDayIndex
  /** `maxDi` is the day after the last. */
  static toChunkMinMaxDayIndex(dayIndex: number | null | undefined): { minDi: number; maxDi: number } | null {
    const minDi = toChunkDayIndex(dayIndex)
    return minDi === null ? null : { minDi, maxDi: minDi + CHUNK_DAYS }
  }

  readonly minDt: Date
  readonly maxDt: Date
  readonly preMinDt: Date

  constructor(dbSync: TrackStore, dayIndex: number, childKey: string, familyKey: string, userKey: string) {
    super(dbSync, childKey, familyKey, userKey)
    const minDi = toChunkDayIndex(dayIndex)
    this.minDt = fromDayIndex(minDi)
    this.maxDt = fromDayIndex(minDi + CHUNK_DAYS)
    this.preMinDt = new Date(this.minDt.getTime() - TIMER_MAX_MILLIS)
  }

  protected override query(): SqlFragment {
    return stmt`${selectTrackz}
      where ${this.ofChild} and beginDt >= ${this.preMinDt.getTime()} and beginDt < ${this.maxDt.getTime()}`
  }

  protected override filter(track: Track): boolean {
    return Boolean(TrackType.byKey[track.trackTypeKey]?.inChild(track, this.childKey)) && this.inHistory(track)
  }

  protected inHistory(track: Track): boolean {
    const type = TrackType.byKey[track.trackTypeKey]
    if (!type || type.inHistory === false || TrackGroup.byKey[track.trackGroupKey]?.inHistory === false) return false
    return type.inDt(track, this.minDt, this.maxDt)
  }

  protected override debugDetailz(): string[] {
    return [`${dayTag(this.minDt)}-${dayTag(addDays(this.maxDt, -1))}`]
  }
}

/** The same days with everything that began in them or shortly before. */
export class TrackzChunkModel extends TrackHistoryChunkModel {
  protected override inHistory(): boolean {
    return true
  }
}

/** The family's oldest record: the history reaches back to it. */
export class TrackHistoryLimitModel extends FamilyReadModel<Track | null> {
  protected override async toValue(): Promise<Track | null> {
    const [first] = await this.readTrackz(
      stmt`${selectTrackz} where key = (select key from trackz where familyKey = ${this.familyKey} order by beginDt, key limit 1)`,
    )
    return first ?? null
  }
}

export class TrackHistoryNotezModel extends TrackListModel {
  protected override readonly order = oldestFirst

  protected override query(): SqlFragment {
    return stmt`${selectTrackz} where ${this.ofChild} and note is not null`
  }
}

/** Records with a photo that isn't on its way out. */
export class TrackHistoryPhotozModel extends TrackListModel {
  protected override readonly order = oldestFirst

  protected override query(): SqlFragment {
    // from the few photos to their records, not the other way round
    return stmt`select key, etag, json
      from (select trackKey from trackPhotoz where familyKey = ${this.familyKey} and status not in ('delete', 'deleteAll'))
      cross join trackz on key = trackKey
      where ${this.ofChild}`
  }
}

/** Everything of some types, e.g. all measurements of a baby. */
export class TrackzByChildAndTypeModel extends TrackListModel {
  readonly trackTypeKeyz: readonly string[]

  constructor(
    dbSync: TrackStore,
    typeKeyOrKeys: TrackTypeKey | readonly TrackTypeKey[],
    childKey: string,
    familyKey: string,
    userKey: string,
  ) {
    super(dbSync, childKey, familyKey, userKey)
    const keyz: readonly string[] = typeof typeKeyOrKeys === 'string' ? [typeKeyOrKeys] : typeKeyOrKeys
    // a temperature taken without medicine is stored under a type of its own
    this.trackTypeKeyz =
      keyz.includes('MEDICAL.MEDICINE') && !keyz.includes('MEDICAL.TEMPERATURE')
        ? [...keyz, 'MEDICAL.TEMPERATURE']
        : keyz
  }

  protected override query(): SqlFragment {
    return stmt`${selectTrackz} where ${this.ofChild} and trackTypeKey in ${this.trackTypeKeyz}`
  }

  protected override debugDetailz(): readonly string[] {
    return this.trackTypeKeyz
  }
}
