import type * as fs from 'node:fs'
import { mkdtempSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Sql } from './sql'

const disk = vi.hoisted(() => ({ failures: 0 }))
vi.mock('node:fs', async (original) => {
  const real = await original<typeof fs>()
  return {
    ...real,
    fdatasync: (file: number, done: (error: Error | null) => void) =>
      disk.failures-- > 0 ? setImmediate(done, new Error('EIO')) : real.fdatasync(file, done),
  }
})

let dir: string
let sql: Sql
beforeEach(() => {
  disk.failures = 0
  dir = mkdtempSync(join(tmpdir(), 'kuvi-sql-'))
  sql = new Sql(join(dir, 'kuvi.db'))
  sql.exec('create table t (n integer)')
})
afterEach(() => rmSync(dir, { recursive: true, force: true }))

test('a commit that the disk refused is not called durable until a later flush, which others need not fear', async () => {
  disk.failures = 1
  sql.run('insert into t values (1)')
  const first = sql.durable()
  await Promise.resolve()
  sql.run('insert into t values (2)')
  const second = sql.durable()
  await expect(first).rejects.toThrow('EIO')
  await expect(second).resolves.toBeUndefined()

  disk.failures = 1
  sql.run('insert into t values (3)')
  await expect(sql.durable()).rejects.toThrow('EIO')
  expect(sql.durable()).not.toBeNull()
  await sql.close()
})

test('closes although the thread that shortens the log has failed', async () => {
  const warned = new Promise((resolve) => process.once('warning', resolve))
  rmSync(dir, { recursive: true })
  sql.atomic(() => {
    for (let i = 0; i < 2000; i++) sql.run('insert into t values (1)')
  })
  await warned
  await new Promise((resolve) => setTimeout(resolve, 100))
  await sql.close()
})

test('a text that would be read back as another is never written, and finds nothing', async () => {
  sql.run('insert into t values (?)', 'a\ufffd')
  for (const text of ['a\0b', 'a\ud800']) expect(() => sql.run('insert into t values (?)', text)).toThrow()
  expect(sql.get('select 1 from t where n = ?', 'a\ud800')).toBeUndefined()
  await sql.close()
})

test('goes on after another program has held the lock for too long', async () => {
  const other = new Sql(join(dir, 'kuvi.db'))
  sql.exec('pragma busy_timeout = 1')
  other.atomic(() => {
    other.run('insert into t values (1)')
    expect(() => sql.run('insert into t values (2)')).toThrow('locked')
    expect(() => sql.atomic(() => sql.run('insert into t values (3)'))).toThrow('locked')
  })
  sql.atomic(() => sql.run('insert into t values (4)'))
  expect(other.all('select n from t')).toEqual([[1], [4]])
  await other.close()
  await sql.close()
})

test('what was deleted goes from the log as soon as nobody reads it, which holds up nobody', async () => {
  const bytes = () => statSync(join(dir, 'kuvi.db-wal')).size
  const backup = new Sql(join(dir, 'kuvi.db'))
  backup.exec('begin')
  backup.all('select n from t')
  sql.run('insert into t values (1)')
  const begin = performance.now()
  sql.emptyLog()
  expect(performance.now() - begin).toBeLessThan(2000)
  expect(bytes()).toBeGreaterThan(0)
  backup.exec('commit')
  await expect.poll(bytes, { timeout: 10_000 }).toBe(0)
  await backup.close()
  await sql.close()
})
