/** The base of everything that screens read from a family's local records. */
import type { Track } from '~/commons/types'
import type { SqlFragment } from '~/model/sqlite/Sqlite'
import { stmt } from '~/model/sqlite/statement'
import { ModelCache } from '~/model/util/ModelCache'
import { BaseSqlModel, type TrackJsonRow, type TrackStore } from '~/model/util/observable'
import { noteLack } from '~/model/util/observable/lack'
import { assert } from '~/util/assert'
import { isValidDate, toIsoDate } from '~/util/date'
import { safeKey } from '~/util/dbKey'
import { compareText } from '~/util/list'

export type { TrackStore }

/** The columns that a record is decoded from. Add conditions after it. */
export const selectTrackz = stmt`select key, etag, json from trackz`
/**
 * For lists. The plus signs keep the database from walking an index in this order, which would take it through the whole history
 * in search of the few records that a condition lets pass. What was read is put in order once more: the day of a vaccination that
 * was entered in another time zone begins at another instant here, and would come between the records of the day beside it.
 */
interface Order {
  readonly sql: SqlFragment
  compare(a: Track, b: Track): number
}
export const oldestFirst: Order = {
  sql: stmt`order by +beginDt, +key`,
  compare: (a, b) => a.beginDt.getTime() - b.beginDt.getTime() || compareText(a.key, b.key),
}
export const newestFirst: Order = {
  sql: stmt`order by +beginDt desc, +key desc`,
  compare: (a, b) => oldestFirst.compare(b, a),
}

export interface StoredRow extends TrackJsonRow {
  readonly etag: string | null
}

/** Over the records of all profiles. */
export abstract class FamilyReadModel<T> extends BaseSqlModel<T> {
  readonly familyKey: string
  readonly userKey: string
  private cache = new ModelCache<Track | null>()
  private cachedOffset?: number

  constructor(dbSync: TrackStore, familyKey: string, userKey: string) {
    super(dbSync)
    this.familyKey = safeKey(familyKey)
    this.userKey = safeKey(userKey)
  }

  /** Whoever gets the answer can ask what its store lacked (`lackOf`). */
  protected override async read(): Promise<T | undefined> {
    // asked first: what comes in between has the query run again
    const [lack, value] = await Promise.all([this.dbSync.lacks?.(), super.read()])
    noteLack(value, lack)
    return value
  }

  /** An unchanged record is the same object as last time; one that can't be read is left out. */
  protected async readTrackz(query: SqlFragment, order = newestFirst): Promise<Track[]> {
    const { rows } = await this.dbSync.q<StoredRow>`${query} ${order.sql}`
    const offset = new Date().getTimezoneOffset()
    // after a journey, days begin at other instants
    if (offset !== this.cachedOffset) this.cache = new ModelCache()
    this.cachedOffset = offset
    const trackz = rows.map((row) => this.cache.get(row.key, row.etag, () => this.dbSync.rowToTrack(row)))
    this.cache.sweep()
    return trackz.filter((track): track is Track => track !== null).sort(order.compare)
  }
}

/** Over the records of one profile and those of the whole family, such as pumping. */
export abstract class ChildReadModel<T> extends FamilyReadModel<T> {
  readonly childKey: string

  constructor(dbSync: TrackStore, childKey: string, familyKey: string, userKey: string) {
    super(dbSync, familyKey, userKey)
    this.childKey = safeKey(childKey)
  }

  /** The index knows this very expression. With a bound on the time, it reads no more than what is asked for. */
  protected get ofChild(): SqlFragment {
    return stmt`familyKey = ${this.familyKey} and ifnull(childKey, '') in (${this.childKey}, '')`
  }

  protected override debugTag(): string {
    return `${super.debugTag()}(${[this.childKey.slice(-4), ...this.debugDetailz()].join(',')})`
  }

  protected debugDetailz(): readonly string[] {
    return []
  }
}

/** "20250305" */
export function dayTag(dt: Date): string {
  assert(isValidDate(dt), `invalid date '${dt}'`)
  return toIsoDate(dt).replaceAll('-', '')
}
