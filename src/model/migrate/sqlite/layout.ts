import type { Connection, SqlFragment } from '~/model/sqlite/Sqlite'
import { platform } from '~/platform'

/** SQLite of old Android versions can't index an expression. */
const canIndexExpression = (): boolean => platform.host.os !== 'android' || platform.host.apiLevel >= 24

/**
 * The two ways in which records are read: those of a family, and those of a profile together with the family's own, newest
 * first. A query uses the second one when it says `ifnull(childKey, '')` letter for letter.
 */
export const indexesByTime = ({ stmt }: Connection): SqlFragment[] => [
  stmt`create index if not exists trackz__familyKey_beginDt on trackz (familyKey, beginDt desc)`,
  ...(canIndexExpression()
    ? [
        stmt`create index if not exists trackz__familyKey_childKey_beginDt on trackz (familyKey, ifnull(childKey, ''), beginDt desc)`,
      ]
    : []),
]

/**
 * The latest record of one kind: without this index, a kind that was last recorded long ago is looked for through the whole
 * history, on every change, for every section of the home screen. Ask for one profile key and one type at a time
 * (`ifnull(childKey, '') = ? and trackTypeKey = ? order by beginDt desc limit 1`).
 */
export const indexByType = ({ stmt }: Connection): SqlFragment[] =>
  canIndexExpression()
    ? [
        stmt`create index if not exists trackz__familyKey_childKey_trackTypeKey_beginDt
          on trackz (familyKey, ifnull(childKey, ''), trackTypeKey, beginDt desc)`,
      ]
    : []

/**
 * Changes that may not have reached the outgoing queue yet. A row is written together with the record and goes once the queue
 * keeps the change, so an app killed in between sends it at the next start: else a record would stay on this device alone.
 */
export const tableOfUnsent = ({ stmt }: Connection): SqlFragment =>
  stmt`create table if not exists unsentTrackz (key text primary key not null, familyKey text not null, stamp text not null, json text not null)`

export const dropIndexes = ({ stmt }: Connection): SqlFragment[] => [
  stmt`drop index if exists trackz__familyKey_beginDt`,
  stmt`drop index if exists trackz__familyKey_childKey_beginDt`,
  stmt`drop index if exists trackz__familyKey_childKey_trackTypeKey_beginDt`,
]

/** SQL can't name columns by parameters, hence the fixed texts here and in the steps. */
export async function hasColumn(conn: Connection, table: string, column: string): Promise<boolean> {
  const { rows } = await conn.q`select 1 from pragma_table_info(${table}) where name = ${column}`
  return rows.length > 0
}

export async function hasTable(conn: Connection, table: string): Promise<boolean> {
  const { rows } = await conn.q`select 1 from sqlite_master where type = 'table' and name = ${table}`
  return rows.length > 0
}
