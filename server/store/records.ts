import type { Sql } from './sql'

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

  /** Makes every device fetch the record again. */
  touch(familyKey: string, key: string): void {
    this.sql.run('update record set stamp = ? where family = ? and key = ?', this.nextStamp(familyKey), familyKey, key)
  }

  /** The records and deletion marks changed after a stamp, in the order of their changes. */
  changedSince(familyKey: string, stamp: number): [key: string, json: string, stamp: number][] {
    return this.sql.all(
      'select key, json, stamp from record where family = ? and stamp > ? order by stamp',
      familyKey,
      stamp,
    )
  }

  /** Those of one profile that aren't deleted. */
  ofChild(familyKey: string, childKey: string): [key: string, json: string][] {
    return this.sql.all(
      'select key, json from record where family = ? and child = ? and deleted = 0',
      familyKey,
      childKey,
    )
  }

  removeFamily(familyKey: string): void {
    this.sql.run('delete from record where family = ?', familyKey)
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
