import { named } from '~/client/log'
import type { Connection, SqlFragment } from '~/model/sqlite/Sqlite'
import { urlDecodeFallback } from '~/util/text'
import { dropIndexes, hasColumn, hasTable, indexesByTime } from './layout'

const log = named('model/migrate/sqlite')

/**
 * One change of the layout. It may read, and gives the statements that change something. Earlier apps stored the version
 * only after a whole run, so a step may find its work already done.
 */
export interface Step {
  readonly version: number
  up(conn: Connection): SqlFragment[] | Promise<SqlFragment[]>
}

export const stepz: readonly Step[] = [
  {
    version: 79,
    up: ({ stmt }) => [
      stmt`create table if not exists syncz (key text primary key not null, updateDt integer not null)`,
      stmt`create table if not exists trackz (
        key text primary key not null, etag text, json text not null, beginDt integer not null, familyKey text not null,
        childKey text, trackGroupKey text not null, trackTypeKey text not null, endDt integer, formulaName text, medicineName text)`,
    ],
  },
  {
    version: 85,
    up: ({ stmt }) => [
      stmt`create table if not exists versionz (key text primary key not null, version integer not null)`,
    ],
  },
  {
    version: 86,
    async up(conn) {
      if (!(await hasColumn(conn, 'versionz', 'deviceKey')))
        return [conn.stmt`alter table versionz add column deviceKey text`]
      log.warn('duplicate column name: deviceKey')
      return []
    },
  },
  {
    version: 93,
    up: ({ stmt }) => [
      stmt`create table if not exists foodNamez (trackKey text not null, foodName text not null, primary key (trackKey, foodName))`,
    ],
  },
  { version: 109, up: decodeFoodNames },
  {
    version: 110,
    // no sync key is kept, so every family's records come again in full, now with the time of their last change
    up: ({ stmt }) => [
      stmt`drop table if exists trackz2`,
      stmt`create table trackz2 (
        key text primary key not null, etag text, updateDt integer, json text not null, beginDt integer not null, familyKey text not null,
        childKey text, trackGroupKey text not null, trackTypeKey text not null, endDt integer, formulaName text, medicineName text)`,
      stmt`insert into trackz2 (key, etag, updateDt, json, beginDt, familyKey, childKey, trackGroupKey, trackTypeKey, endDt, formulaName, medicineName)
        select key, etag, null, json, beginDt, familyKey, childKey, trackGroupKey, trackTypeKey, endDt, formulaName, medicineName from trackz`,
      stmt`drop table trackz`,
      stmt`alter table trackz2 rename to trackz`,
      stmt`drop table if exists syncz`,
      stmt`create table syncz (path text primary key not null, syncKey text)`,
      stmt`create table if not exists deletedTrackz (key text primary key not null, deleteDt integer not null)`,
    ],
  },
  {
    version: 125,
    async up(conn) {
      const { stmt } = conn
      const foodNamez = await hasTable(conn, 'foodNamez')
      return [
        stmt`create table if not exists trackSetValuez (
          trackKey text not null, setKey text not null, value text not null, primary key (trackKey, setKey, value))`,
        ...(foodNamez
          ? [
              stmt`insert or ignore into trackSetValuez (trackKey, setKey, value) select trackKey, 'FEED.SOLID:foodz', foodName from foodNamez`,
              stmt`drop table foodNamez`,
            ]
          : []),
        stmt`insert or ignore into trackSetValuez (trackKey, setKey, value)
          select key, 'MEDICAL.MEDICINE:medicinez', medicineName from trackz where medicineName is not null`,
      ]
    },
  },
  {
    version: 128,
    up: ({ stmt }) => [
      stmt`create table if not exists trackPhotoz (uri text primary key not null, trackKey text default null, status text default null)`,
    ],
  },
  {
    version: 129,
    up: ({ stmt }) => [
      stmt`drop table if exists trackPhotoz2`,
      stmt`create table trackPhotoz2 (
        familyKey text not null, uri text not null, trackKey text default null, status text default null, primary key (familyKey, uri))`,
      stmt`insert into trackPhotoz2 (familyKey, uri, trackKey, status)
        select trackz.familyKey, trackPhotoz.uri, trackPhotoz.trackKey, trackPhotoz.status
        from trackPhotoz join trackz on trackz.key = trackPhotoz.trackKey`,
      stmt`drop table trackPhotoz`,
      stmt`alter table trackPhotoz2 rename to trackPhotoz`,
    ],
  },
  { version: 141, up: (conn) => [...dropIndexes(conn), ...indexesByTime(conn)] },
  {
    version: 152,
    up: async (conn) =>
      (await hasColumn(conn, 'trackSetValuez', 'json'))
        ? []
        : [conn.stmt`alter table trackSetValuez add column json text default null`],
  },
  { version: 157, up: addNotes },
  {
    version: 199,
    async up(conn) {
      const { stmt } = conn
      if (await hasColumn(conn, 'trackz', 'hasFeedBottleVolume')) return []
      return [
        stmt`alter table trackz add column hasFeedBottleVolume integer default null`,
        stmt`alter table trackz add column hasFeedBottleBreastMilkVolume integer default null`,
        stmt`alter table trackz add column hasFeedBottleFormulaVolume integer default null`,
      ]
    },
  },
  {
    version: 200,
    async up(conn) {
      const { stmt } = conn
      if (await hasColumn(conn, 'syncz', 'start')) return []
      return [
        stmt`alter table syncz add column start text`,
        // no earlier app wrote into it
        stmt`drop table if exists deletedTrackz`,
        stmt`create table deletedTrackz (key text primary key not null, familyKey text not null, deleteDt integer not null)`,
      ]
    },
  },
]

/** Food names were stored in the form of database keys. */
async function decodeFoodNames(conn: Connection): Promise<SqlFragment[]> {
  if (!(await hasTable(conn, 'foodNamez'))) return []
  const { q, stmt, valuesNonEmpty } = conn
  const { rows } = await q<{ trackKey: string; foodName: string }>`select trackKey, foodName from foodNamez`
  const decoded = rows.map(({ trackKey, foodName }) => [trackKey, urlDecodeFallback(foodName)])
  const statements = [stmt`delete from foodNamez`]
  // two encodings may stand for one name
  for (let i = 0; i < decoded.length; i += 500)
    statements.push(
      stmt`insert or ignore into foodNamez (trackKey, foodName) ${valuesNonEmpty(decoded.slice(i, i + 500))}`,
    )
  return statements
}

function addNotes(conn: Connection): SqlFragment[] {
  const { stmt } = conn
  return [
    stmt`drop table if exists trackz2`,
    stmt`create table trackz2 (
      key text primary key not null, etag text, updateDt integer, json text not null, beginDt integer not null, familyKey text not null,
      childKey text, trackGroupKey text not null, trackTypeKey text not null, endDt integer, formulaName text, medicineName text, note text)`,
    stmt`insert into trackz2 (key, etag, updateDt, json, beginDt, familyKey, childKey, trackGroupKey, trackTypeKey, endDt, formulaName, medicineName, note)
      select key, etag, null, json, beginDt, familyKey, childKey, trackGroupKey, trackTypeKey, endDt, formulaName, medicineName, null from trackz`,
    ...dropIndexes(conn),
    stmt`drop table trackz`,
    stmt`alter table trackz2 rename to trackz`,
    ...indexesByTime(conn),
    // the pattern also finds a note inside a nested value; only the record's own counts
    stmt`update trackz set note = json_extract(json, '$.note')
      where json like '%"note":"%' and json_valid(json) and json_type(json, '$.note') = 'text' and json_extract(json, '$.note') <> ''`,
  ]
}
