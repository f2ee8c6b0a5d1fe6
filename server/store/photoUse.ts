import { DAY } from '../../src/util/date'
import type { Sql } from './sql'

export const URI_SCHEME = 'kuvi.photo.track:'
/** The record of a photo may wait that long on a phone without a network. */
export const KEEP_MS = 30 * DAY

/** Which photos the families' records show, and since when the others lie here without one. */
export class PhotoUse {
  constructor(
    private readonly sql: Sql,
    private readonly now: () => number,
  ) {
    sql.exec(`create index if not exists recordByPhoto on record (family, json_extract(json, '$.photo.uri'))
      where json_extract(json, '$.photo.uri') is not null`)
    sql.exec(`create table if not exists unshownPhoto (
      family text not null, name text not null, sinceDt integer not null, primary key (family, name)) without rowid`)
  }

  isShown(familyKey: string, name: string): boolean {
    const find = `select 1 from record where family = ? and json_extract(json, '$.photo.uri') = ?`
    return this.sql.get(find, familyKey, uriOf(familyKey, name)) !== undefined
  }

  /** Takes down which of these photos of a family no record shows, and gives those that none has shown for too long. */
  outdated(familyKey: string, names: string[]): string[] {
    const { sql } = this
    const now = this.now()
    const find = 'select sinceDt from unshownPhoto where family = ? and name = ?'
    return sql.atomic(() =>
      names.filter((name) => {
        const [sinceDt] = sql.get<[number]>(find, familyKey, name) ?? []
        if (this.isShown(familyKey, name)) {
          if (sinceDt !== undefined) this.startAnew(familyKey, name)
          return false
        }
        if (sinceDt === undefined)
          sql.run('insert into unshownPhoto (family, name, sinceDt) values (?, ?, ?)', familyKey, name, now)
        return sinceDt !== undefined && sinceDt <= now - KEEP_MS
      }),
    )
  }

  /** True for one that was removed since no record showed it; a photo that is missing for another reason is still wanted. */
  hasEnded(familyKey: string, name: string): boolean {
    const find = 'select 1 from unshownPhoto where family = ? and name = ? and sinceDt <= ?'
    return this.sql.get(find, familyKey, name, this.now() - KEEP_MS) !== undefined
  }

  /** For a photo that is sent (again), which then has its full time. */
  startAnew(familyKey: string, name: string): void {
    this.sql.run('delete from unshownPhoto where family = ? and name = ?', familyKey, name)
  }

  removeFamily(familyKey: string): void {
    this.sql.run('delete from unshownPhoto where family = ?', familyKey)
  }
}

export const uriOf = (familyKey: string, name: string): string => `${URI_SCHEME}${familyKey}/${name}`
