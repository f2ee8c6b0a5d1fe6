import { DAY } from '../../src/util/date'
import type { Sql } from './sql'

/** How long the edits are known that have come in. A phone may send one again that it got no answer for. */
export const EDIT_MS = 90 * DAY

/** A stored record, or {deleteDt} where one was deleted, as JSON text beside what the server knows of it. */
export interface StoredRecord {
  json: string
  /** When the kept change was made, never later than its arrival: decides which of two changes is the later one. */
  changedDt: number
  etag: string
  /** Who made the record, kept through its deletion. */
  createUserKey: string
  deleted: boolean
  /** Grows with every accepted change of the family. */
  stamp: number
}

/** The families' records. They are apart from the tree because families have tens of thousands and devices read only what changed. */
export class Records {
  constructor(
    private readonly sql: Sql,
    private readonly now: () => number,
  ) {
    sql.exec(`create table if not exists record (
      family text not null, key text not null, stamp integer not null, json text not null, child text,
      changedDt integer not null, etag text not null, createUserKey text not null, deleted integer not null,
      primary key (family, key)) without rowid`)
    sql.exec('create unique index if not exists recordByStamp on record (family, stamp)')
    sql.exec(`create table if not exists earlyChange (
      family text not null, key text not null, id text not null, arrivedDt integer not null,
      primary key (family, key, id)) without rowid`)
    sql.exec(`create table if not exists edit (
      family text not null, changedDt integer not null, id text not null,
      primary key (family, changedDt, id)) without rowid`)
  }

  get(familyKey: string, key: string): StoredRecord | undefined {
    const row = this.sql.get<[string, number, string, string, number, number]>(
      'select json, changedDt, etag, createUserKey, deleted, stamp from record where family = ? and key = ?',
      familyKey,
      key,
    )
    return (
      row && {
        json: row[0],
        changedDt: row[1],
        etag: row[2],
        createUserKey: row[3],
        deleted: row[4] === 1,
        stamp: row[5],
      }
    )
  }

  put(familyKey: string, key: string, record: Omit<StoredRecord, 'stamp'>, childKey: string | null): void {
    this.sql.run(
      'insert or replace into record (family, key, stamp, json, child, changedDt, etag, createUserKey, deleted) values (?, ?, ?, ?, ?, ?, ?, ?, ?)',
      familyKey,
      key,
      this.nextStamp(familyKey),
      record.json,
      childKey,
      record.changedDt,
      record.etag,
      record.createUserKey,
      record.deleted ? 1 : 0,
    )
  }

  /**
   * When a change counts as made: when it says so, but no later than its first arrival. That is remembered, or a change from a
   * clock that is ahead would be the latest again each time it is sent.
   */
  changedDt(familyKey: string, key: string, etag: string, claimedDt: number | undefined): number {
    const id = `${claimedDt} ${etag}`
    const known = this.sql.get<[number]>(
      'select arrivedDt from earlyChange where family = ? and key = ? and id = ?',
      familyKey,
      key,
      id,
    )
    if (known) return known[0]
    const now = this.now()
    if (claimedDt !== undefined && claimedDt <= now) return claimedDt
    this.sql.run('insert into earlyChange (family, key, id, arrivedDt) values (?, ?, ?, ?)', familyKey, key, id, now)
    return now
  }

  /**
   * Whether an edit comes for the first time, which is asked once. Also false for what was changed so long ago that nobody would know.
   */
  isFirst(familyKey: string, key: string, etag: string, changedDt: number): boolean {
    const oldestDt = this.now() - EDIT_MS
    this.sql.run('delete from edit where family = ? and changedDt < ?', familyKey, oldestDt)
    if (changedDt < oldestDt) return false
    const add = 'insert or ignore into edit (family, changedDt, id) values (?, ?, ?)'
    return this.sql.run(add, familyKey, changedDt, `${key} ${etag}`) > 0
  }

  /** Makes every device fetch the record again. */
  touch(familyKey: string, key: string): void {
    this.sql.run('update record set stamp = ? where family = ? and key = ?', this.nextStamp(familyKey), familyKey, key)
  }

  /** The records and deletion marks changed after a stamp, in the order of their changes. */
  changedSince(familyKey: string, stamp: number): Iterable<[key: string, json: string, stamp: number]> {
    return this.sql.each(
      'select key, json, stamp from record where family = ? and stamp > ? order by stamp',
      familyKey,
      stamp,
    )
  }

  /** The length of all that `changedSince` would give, as fields of a JSON object. */
  bytesSince(familyKey: string, stamp: number): number {
    const sum = 'select total(octet_length(key) + octet_length(json) + 4) from record where family = ? and stamp > ?'
    return this.sql.get<[number]>(sum, familyKey, stamp)?.[0] ?? 0
  }

  /** As `changedSince`, but no further back than it takes to have so many bytes, or a thousand changes. */
  latest(familyKey: string, stamp: number, bytes: number): [key: string, json: string, stamp: number][] {
    let left = bytes
    const sizes = this.sql.all<[number, number]>(
      'select stamp, octet_length(json) from record where family = ? and stamp > ? order by stamp desc limit 1000',
      familyKey,
      stamp,
    )
    const first =
      sizes.find(([, size]) => {
        left -= size
        return left < 0
      }) ?? sizes.at(-1)
    return first ? [...this.changedSince(familyKey, first[0] - 1)] : []
  }

  /** Those of one profile that aren't deleted. */
  ofChild(familyKey: string, childKey: string): [key: string, json: string][] {
    return this.sql.all(
      'select key, json from record where family = ? and child = ? and deleted = 0',
      familyKey,
      childKey,
    )
  }

  /** The family's newest. Quick for a recent span: what began in it was changed since. */
  begunBetween(familyKey: string, beginMs: number, endMs: number, limit: number): [key: string, json: string][] {
    return this.sql.all(
      `select key, json from record indexed by recordByStamp
        where family = ? and stamp > ? and deleted = 0 and json_extract(json, '$.beginDt') between ? and ?
        order by json_extract(json, '$.beginDt') desc, key desc limit ?`,
      familyKey,
      beginMs * 1000,
      beginMs,
      endMs,
      limit,
    )
  }

  removeFamily(familyKey: string): void {
    this.sql.run('delete from record where family = ?', familyKey)
    for (const table of ['earlyChange', 'edit']) this.sql.run(`delete from ${table} where family = ?`, familyKey)
  }

  /** Microseconds of the clock, or one more than the last where the clock stood still or was set back. */
  private nextStamp(familyKey: string): number {
    const last = this.sql.get<[number | null]>('select max(stamp) from record where family = ?', familyKey)?.[0] ?? 0
    return Math.max(last + 1, this.now() * 1000)
  }
}

/** Stamps as texts of one length, so that comparing them as texts, which is what devices do, orders them by time. */
export const toSyncKey = (stamp: number): string => String(stamp).padStart(16, '0')
export const fromSyncKey = (key: unknown): number =>
  typeof key === 'string' && /^\d{1,16}$/.test(key) ? Number(key) : 0
