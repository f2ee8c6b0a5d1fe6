import sqlite3InitModule, { type Database, type PreparedStatement, type Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import { wait } from '~/util/async'
import type { SqlStatement, SqlValue } from '../stores'

export type SqlCall =
  | { call: 'start'; directory: string; hadFiles: boolean }
  | { call: 'stop' }
  | { call: 'open' | 'delete'; db: string }
  | { call: 'run'; db: string; statement: SqlStatement }
  | { call: 'runAll'; db: string; statements: readonly SqlStatement[] }
export interface SqlRequest {
  id: number
  body: SqlCall
}
/** Rows travel as one flat list: cloning an object a row takes several times longer. */
export interface SqlResult {
  columns: string[]
  values: SqlValue[]
  changes: number
}
export interface SqlFailure {
  message: string
  code: string
  index?: number
}
export interface SqlAnswer {
  id: number
  result?: unknown
  error?: SqlFailure
}

interface Home {
  open(name: string): Database
  delete(name: string): void
  persistent: boolean
  /** Gives the files up. */
  close(): void
}
interface Opened {
  db: Database
  statements: Map<string, PreparedStatement>
}

const KEPT_STATEMENTS = 100
const databases = new Map<string, Opened>()
// at once, beside whatever the page still has to do before it may use the files
const loading = sqlite3InitModule()
loading.catch(() => undefined)
let sqlite: Sqlite3Static | undefined
let home: Home | undefined

// one at a time: opening waits for the files, and a statement must not overtake it
let last: Promise<unknown> = Promise.resolve()
self.onmessage = ({ data }: MessageEvent<SqlRequest>) => {
  last = last.then(async () => {
    const answer: SqlAnswer = { id: data.id }
    try {
      answer.result = await handle(data.body)
    } catch (error) {
      answer.error = toFailure(error)
    }
    self.postMessage(answer)
    if (data.body.call === 'stop') self.close()
  })
}

async function handle(body: SqlCall): Promise<unknown> {
  if (body.call === 'start') {
    home = await openHome(body.directory, body.hadFiles)
    return home.persistent
  }
  if (!home) throw new Error('the database is not started')
  if (body.call === 'stop') {
    for (const name of databases.keys()) close(name)
    return home.close()
  }
  if (body.call === 'delete') {
    close(body.db)
    return home.delete(`/${body.db}`)
  }
  const opened = open(home, body.db)
  if (body.call === 'run') return run(opened, body.statement)
  if (body.call === 'runAll') return runAll(opened, body.statements)
}

async function openHome(directory: string, hadFiles: boolean): Promise<Home> {
  sqlite ??= await loading
  const { oo1 } = sqlite
  const pool = hadFiles || !(await isPrivateWindow()) ? await openPool(sqlite, directory) : undefined
  if (!pool)
    return { open: () => new oo1.DB(':memory:'), delete: () => undefined, persistent: false, close: () => undefined }
  return {
    open: (path) => new pool.OpfsSAHPoolDb(path),
    delete: (path) => ['', '-wal', '-journal'].forEach((end) => void pool.unlink(path + end)),
    persistent: true,
    close: () => void pool.pauseVfs(),
  }
}

/** Safari refuses the files in a private window with an error that calls itself transient; one that really is doesn't last. */
async function isPrivateWindow(): Promise<boolean> {
  for (let attempt = 0; attempt < 3; attempt++) {
    try {
      await navigator.storage.getDirectory()
      return false
    } catch (error) {
      if (!(error instanceof DOMException && error.name === 'UnknownError')) return false
      await wait(100)
    }
  }
  return true
}

/** The files of this device, or nothing where the browser has no private files for us. */
async function openPool(sqlite3: Sqlite3Static, directory: string) {
  const options = {
    name: 'kuvi',
    directory,
    initialCapacity: 9,
    forceReinitIfPreviouslyFailed: true,
    // otherwise a failed start deletes every database, e.g. while a closing tab still holds the files
    preserveOnInitFailure: true,
  }
  for (let attempt = 0; ; attempt++) {
    try {
      return await sqlite3.installOpfsSAHPoolVfs(options)
    } catch (error) {
      if (isRefused(error)) return undefined
      // the tab that had the files until now needs a moment to let go of them
      if (attempt >= 30 || !isInUse(error)) throw error
      await wait(100)
    }
  }
}

const isInUse = (error: unknown) => error instanceof DOMException && error.name === 'NoModificationAllowedError'
// WebKit on Linux can have all the functions, and say only when one is called that nothing stands behind it
const isRefused = (error: unknown) =>
  error instanceof DOMException
    ? error.name === 'SecurityError' || error.name === 'NotSupportedError'
    : error instanceof Error && error.message.includes('Missing required OPFS')

function open(from: Home, name: string): Opened {
  const found = databases.get(name)
  if (found) return found
  const db = from.open(`/${name}`)
  // the log in shared memory needs the exclusive lock here, and writes three times as fast as a rollback journal
  db.exec('pragma locking_mode = exclusive; pragma journal_mode = wal; pragma synchronous = full')
  // or the records of somebody who has logged out would lie in the file until their place is needed
  db.exec('pragma secure_delete = on')
  const opened = { db, statements: new Map<string, PreparedStatement>() }
  databases.set(name, opened)
  return opened
}

function close(name: string): void {
  const opened = databases.get(name)
  if (!opened) return
  for (const statement of opened.statements.values()) statement.finalize()
  opened.db.close()
  databases.delete(name)
}

function run(opened: Opened, { sql, params }: SqlStatement): SqlResult {
  const before = opened.db.changes(true)
  const statement = prepare(opened, sql)
  try {
    if (params.length > 0) statement.bind(params.map((value) => value ?? null))
    const values: SqlValue[] = []
    let columns: string[] = []
    while (statement.step()) {
      if (columns.length === 0) columns = statement.getColumnNames([])
      for (const value of statement.get([]) as SqlValue[]) values.push(value)
    }
    return { columns, values, changes: Number(opened.db.changes(true)) - Number(before) }
  } finally {
    statement.reset()
    statement.clearBindings()
  }
}

function runAll(opened: Opened, statements: readonly SqlStatement[]): void {
  opened.db.exec('begin immediate')
  let index = 0
  try {
    for (const statement of statements) {
      run(opened, statement)
      index++
    }
    opened.db.exec('commit')
  } catch (error) {
    // some failures, a full disk among them, have ended the transaction already
    if (sqlite?.capi.sqlite3_get_autocommit(opened.db) === 0) opened.db.exec('rollback')
    throw Object.assign(error as Error, { index })
  }
}

/** Statements are kept prepared, the most recently used last. */
function prepare({ db, statements }: Opened, sql: string): PreparedStatement {
  const statement = statements.get(sql) ?? db.prepare(sql)
  statements.delete(sql)
  statements.set(sql, statement)
  const oldest = statements.size > KEPT_STATEMENTS ? statements.entries().next().value : undefined
  if (oldest) {
    statements.delete(oldest[0])
    oldest[1].finalize()
  }
  return statement
}

function toFailure(error: unknown): SqlFailure {
  const { message, resultCode, index } = error as Error & { resultCode?: number; index?: number }
  const place = index === undefined ? {} : { index }
  if (isInUse(error))
    return { message: 'the data on this device are in use by another tab', code: 'SQL_IN_USE', ...place }
  const kind = (resultCode ?? 0) & 0xff
  // a full disk reaches SQLite as a failed write of the file
  if (kind === sqlite?.capi.SQLITE_FULL || kind === sqlite?.capi.SQLITE_IOERR) {
    return { message: `no space left on this device (${plain(message)})`, code: 'SQL_FULL', ...place }
  }
  return { message: plain(message), code: 'SQL_ERROR', ...place }
}

/** SQLite's own words, without the prefix that this library puts before them. */
const plain = (message: string) => message.replace(/^SQLITE_\w+: sqlite3 result code \d+: /, '')
