/** How much a family or a profile has recorded, and the raw records for the export. */
import type { TrackDbObj } from '~/commons/types'
import type { SqlFragment } from '~/model/sqlite/Sqlite'
import { stmt } from '~/model/sqlite/statement'
import type { TrackJsonRow } from '~/model/util/observable'
import { safeKey } from '~/util/dbKey'
import { ChildReadModel, FamilyReadModel, type TrackStore } from './ReadModel'

export interface TrackInfo {
  count: number
  /** There are more: the first sync hasn't ended. */
  isPartial?: boolean
  /** Begin of the first record. */
  beginDt: Date | null
}

async function readInfo({ q }: TrackStore, condition: SqlFragment): Promise<TrackInfo> {
  const { rows } = await q<{
    count: number
    beginDt: number | null
  }>`select count(*) as count, min(beginDt) as beginDt from trackz where ${condition}`
  const { count = 0, beginDt = null } = rows[0] ?? {}
  return { count, beginDt: beginDt === null ? null : new Date(beginDt) }
}

/** Every record of the family. */
export class TrackInfoModel extends FamilyReadModel<TrackInfo> {
  protected override async toValue(): Promise<TrackInfo> {
    // before the records, which may come in between
    const isPartial = (await this.dbSync.lacks?.()) === 'past'
    const info = await readInfo(this.dbSync, stmt`familyKey = ${this.familyKey}`)
    return isPartial ? { ...info, isPartial } : info
  }
}

/** The profile's own records, without those of the whole family. */
export class ChildTrackInfoModel extends ChildReadModel<TrackInfo> {
  protected override toValue(): Promise<TrackInfo> {
    return readInfo(this.dbSync, stmt`familyKey = ${this.familyKey} and ifnull(childKey, '') = ${this.childKey}`)
  }
}

/** The stored records as they are, each with its key. */
export class TrackzForExportModel {
  private readonly store: TrackStore
  private readonly ofFamilyKey: string

  constructor(dbSync: TrackStore, familyKey: string, userKey: string) {
    this.store = dbSync
    this.ofFamilyKey = safeKey(familyKey)
    safeKey(userKey)
  }

  async get(): Promise<(TrackDbObj & { key: string })[]> {
    const { rows } = await this.store
      .q<TrackJsonRow>`select key, json from trackz where familyKey = ${this.ofFamilyKey} order by rowid`
    return rows.map(({ key, json }) => ({ ...(JSON.parse(json) as TrackDbObj), key }))
  }
}
