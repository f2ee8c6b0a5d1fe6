import { mkdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import type Database from 'libsql'
import type { SqliteDriver, SqliteService, SqlRow, SqlStatement, SqlValue } from '../stores'

type Connection = InstanceType<typeof Database>

/** SQLite in Node: files of the given folder, or databases in memory that live as long as the service. */
export function createNodeSqlite(directory?: string): SqliteService {
  const open = new Map<string, Connection>()
  const file = (name: string) => {
    if (!/^[\w.-]+$/.test(name) || name.startsWith('.')) throw new Error(`invalid database name '${name}'`)
    return directory ? join(directory, name) : ':memory:'
  }
  return {
    persistent: directory !== undefined,
    prepare: () => undefined,
    async open(name) {
      const path = file(name)
      if (directory) mkdirSync(directory, { recursive: true })
      // a database in memory would be empty again after each opening
      const Connection = await load()
      const connection = open.get(name) ?? new Connection(path)
      // as in the browser; a rollback journal flushes three times a save
      if (directory && !open.has(name)) connection.exec('pragma journal_mode = wal; pragma synchronous = full')
      open.set(name, connection)
      return new NodeDriver(connection)
    },
    async delete(name) {
      const path = file(name)
      open.get(name)?.close()
      open.delete(name)
      if (directory) for (const suffix of ['', '-wal', '-shm', '-journal']) rmSync(path + suffix, { force: true })
    },
  }
}

/** Loaded on first use: most tests never open a database. */
const load = async () => (await import('libsql')).default

class NodeDriver implements SqliteDriver {
  private closed = false

  constructor(private readonly connection: Connection) {}

  async run(statement: SqlStatement): Promise<{ rows: SqlRow[]; changes: number }> {
    this.checkOpen()
    const before = this.totalChanges()
    const rows = this.connection.prepare(statement.sql).all(statement.params.map(toNative)) as Record<
      string,
      SqlValue | ArrayBuffer
    >[]
    return { rows: rows.map(fromNative), changes: this.totalChanges() - before }
  }

  async runAll(statements: readonly SqlStatement[]): Promise<void> {
    this.checkOpen()
    this.connection.exec('begin immediate')
    let index = 0
    try {
      for (const { sql, params } of statements) {
        this.connection.prepare(sql).all(params.map(toNative))
        index++
      }
      this.connection.exec('commit')
    } catch (error) {
      if (this.connection.inTransaction) this.connection.exec('rollback')
      throw Object.assign(error as Error, { index })
    }
  }

  async close(): Promise<void> {
    this.closed = true
  }

  private checkOpen(): void {
    if (this.closed || !this.connection.open)
      throw Object.assign(new Error('the database is closed'), { code: 'SQL_CLOSED' })
  }

  private totalChanges(): number {
    return Object.values(this.connection.prepare('select total_changes()').all([])[0] as Record<string, number>)[0] ?? 0
  }
}

/** The library stores every number as a fraction ("5.0" in a text column) and ends the process on a boolean. */
function toNative(value: SqlValue | undefined | boolean): unknown {
  if (value === undefined) return null
  if (typeof value === 'boolean') return value ? 1n : 0n
  return Number.isSafeInteger(value) ? BigInt(value as number) : value
}

function fromNative(row: Record<string, SqlValue | ArrayBuffer>): SqlRow {
  for (const name in row) {
    const value = row[name]
    if (value instanceof ArrayBuffer) row[name] = new Uint8Array(value)
  }
  return row as SqlRow
}
