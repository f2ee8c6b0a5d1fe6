/** The base of everything that screens read from a family's local records. */
import type { Track } from '~/commons/types'
import type { SqlFragment } from '~/model/sqlite/Sqlite'
import { stmt } from '~/model/sqlite/statement'
import { ModelCache } from '~/model/util/ModelCache'
import { BaseSqlModel, type TrackJsonRow, type TrackStore } from '~/model/util/observable'
import { assert } from '~/util/assert'
import { isValidDate, toIsoDate } from '~/util/date'
import { safeKey } from '~/util/dbKey'

export type { TrackStore }

/** The columns that a record is decoded from. Add conditions and an order after it. */
export const selectTrackz = stmt`select key, etag, json from trackz`
/**
 * For lists. The plus signs keep the database from walking an index in this order, which would take it through the whole history
 * in search of the few records that a condition lets pass.
 */
export const newestFirst = stmt`order by +beginDt desc, +key desc`
export const oldestFirst = stmt`order by +beginDt, +key`

export interface StoredRow extends TrackJsonRow {
  readonly etag: string | null
}

/** Over the records of all profiles. */
export abstract class FamilyReadModel<T> extends BaseSqlModel<T> {
  readonly familyKey: string
  readonly userKey: string
  private readonly cache = new ModelCache<Track | null>()

  constructor(dbSync: TrackStore, familyKey: string, userKey: string) {
    super(dbSync)
    this.familyKey = safeKey(familyKey)
    this.userKey = safeKey(userKey)
  }

  /** In the order of the query. An unchanged record is the same object as last time; one that can't be read is left out. */
  protected async readTrackz(query: SqlFragment): Promise<Track[]> {
    const { rows } = await this.dbSync.q<StoredRow>`${query}`
    const trackz = rows.map((row) => this.cache.get(row.key, row.etag, () => this.dbSync.rowToTrack(row)))
    this.cache.sweep()
    return trackz.filter((track): track is Track => track !== null)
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
