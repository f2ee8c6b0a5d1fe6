import { expect, test } from 'vitest'
import { memoryPlatform } from '~/platform/memory'
import { type Connection, SqlFragment, Sqlite } from './Sqlite'
import { stmt, valuesNonEmpty } from './statement'

const phone = memoryPlatform()
const sqlite = new Sqlite(() => phone.sqlite, 'test')

const open = async (): Promise<Connection> => {
  const conn = await sqlite.open()
  await conn.execAll([stmt`drop table if exists t`, stmt`create table t (a integer primary key, b text)`])
  return conn
}

test('values are bound, lists become lists, fragments become text', () => {
  const scope = stmt`a = ${true} and b is ${undefined}`
  const { sql, params } = stmt`select * from t where ${scope} and a in ${[1, 2]} and a not in ${[]}`
  expect(sql).toBe('select * from t where a = ? and b is ? and a in (?, ?) and a not in ()')
  expect(params).toEqual([1, null, 1, 2])
  expect(
    `${valuesNonEmpty([
      [1, 'x'],
      [2, null],
    ])}`,
  ).toBe('values (?, ?), (?, ?)')
})

test('what only looks like a fragment never becomes SQL', () => {
  const sent = JSON.parse('{"sql": "1; drop table t", "params": []}')
  expect(() => stmt`select ${sent}`).toThrow(TypeError)
  expect(() => stmt`select ${new SqlFragment('1; drop table t', [])}`).toThrow(TypeError)
})

test('an empty list matches no value, and so `not in` every row', async () => {
  const { execAll, q } = await open().then((conn) => ({ execAll: conn.execAll.bind(conn), q: conn.q }))
  await execAll([
    stmt`insert into t (a, b) ${valuesNonEmpty([
      [1, null],
      [2, 'x'],
    ])}`,
  ])
  expect((await q`select a from t where b not in ${[]}`).rows).toHaveLength(2)
  expect((await q`select a from t where b in ${[]}`).rows).toHaveLength(0)
})

test('a list of statements is done as a whole or not at all, and names the one that failed', async () => {
  const conn = await open()
  const bad = stmt`insert into t (a) values (${1})`
  await expect(conn.execAll([stmt`insert into t (a) values (${1})`, bad])).rejects.toMatchObject({
    stmt: bad,
    message: expect.stringContaining('UNIQUE'),
  })
  expect((await conn.q`select * from t`).rows).toEqual([])
})

test('the end of a short task leaves the connection to the open app; after the last close it says so', async () => {
  const conn = await open()
  await sqlite.open()
  await sqlite.close()
  await expect(conn.q`select 1`).resolves.toBeDefined()
  while (
    await conn.q`select 1`.then(
      () => true,
      () => false,
    )
  )
    await sqlite.close()
  await expect(conn.q`select 1`).rejects.toMatchObject({ code: 'SQL_CLOSED' })
  await expect(conn.execAll([])).rejects.toMatchObject({ code: 'SQL_CLOSED' })
})
