import sqlite3InitModule, { type Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import { isDiskFull } from '~/util/toError'
import type { SqlStatement, SqlValue } from '../stores'
import { isInUse, type Opened, SqliteFiles } from './sqliteFiles'

export type SqlCall =
  | { call: 'start'; directory: string; hadFiles: boolean }
  | { call: 'stop' }
  | { call: 'open' | 'delete' | 'check'; db: string }
  | { call: 'startAfresh'; db: string; keep: readonly string[] }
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
  code:
    | 'SQL_ERROR'
    | 'SQL_FULL'
    | 'SQL_IN_USE'
    /** The files or this worker, not the statement: a new worker may do better. */
    | 'SQL_BROKEN'
    /** The same, and SQLite says that what it reads makes no sense. */
    | 'SQL_DAMAGED'
    /** It only waited behind the call that failed. */
    | 'SQL_UNANSWERED'
  index?: number
  /** This worker answers nothing more, so that the next one does what follows, and in order. */
  isLast?: boolean
}
export interface SqlAnswer {
  id: number
  result?: unknown
  error?: SqlFailure
}
/** "busy" says that whatever takes so long gets on. */
export type SqlMessage = SqlAnswer | 'busy'

const KEPT_STATEMENTS = 100

/** SQLite calls a full disk a failed write, and tells only its log why. */
let isFull = false
/** The last bytes of a disk take a part of what was to be written, which is no error of the browser's. */
const isShortWrite = (part: unknown) => part instanceof Error && part.message === 'Unknown write() failure.'
const logError = (...parts: unknown[]) => {
  isFull ||= parts.some((part) => isDiskFull(part) || isShortWrite(part))
  console.error(...parts)
}
Object.assign(globalThis, { sqlite3ApiConfig: { error: logError } })

// at once, beside whatever the page still has to do before it may use the files
const loading = sqlite3InitModule()
loading.catch(() => undefined)
let sqlite: Sqlite3Static | undefined
let files: SqliteFiles | undefined
let isOver = false
const repairs = new Set<SqlCall['call']>(['stop', 'check', 'startAfresh'])

// one at a time: opening waits for the files, and a statement must not overtake it
let last: Promise<unknown> = Promise.resolve()
self.onmessage = ({ data }: MessageEvent<SqlRequest>) => {
  last = last.then(async () => {
    const { call } = data.body
    if (isOver && !repairs.has(call)) return
    const answer: SqlAnswer = { id: data.id }
    isFull = false
    try {
      answer.result = await handle(data.body)
    } catch (error) {
      answer.error = toFailure(error)
      // what lies in memory would go with the worker
      isOver ||= files?.persistent === true && isBroken(answer.error)
      answer.error.isLast = isOver
    }
    post(answer)
    // a slow page needs longer until it asks than this takes
    if (call === 'start') files?.openAhead()
    if (call === 'stop') self.close()
  })
}

const post = (message: SqlMessage) => self.postMessage(message)
const isBroken = ({ code }: SqlFailure) => code === 'SQL_BROKEN' || code === 'SQL_DAMAGED'

async function handle(body: SqlCall): Promise<unknown> {
  if (body.call === 'start') {
    sqlite ??= await loading
    post('busy')
    files = await SqliteFiles.open(sqlite, body.directory, body.hadFiles, () => post('busy'))
    return files.persistent
  }
  if (!files) throw new Error('the database is not started')
  if (body.call === 'stop') return files.close()
  if (body.call === 'delete') return files.delete(body.db)
  if (body.call === 'check') return files.isSound(body.db)
  if (body.call === 'startAfresh') return files.startAfresh(body.db, body.keep)
  const opened = files.open(body.db, { isNew: body.call === 'open' })
  if (body.call === 'run') return run(opened, body.statement)
  if (body.call === 'runAll') return runAll(opened, body.statements)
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
function prepare({ db, statements }: Opened, sql: string) {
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
  const { message, index } = error as Error & { index?: number }
  const place = index === undefined ? {} : { index }
  if (isInUse(error))
    return { message: 'the data on this device are in use by another tab', code: 'SQL_IN_USE', ...place }
  if (isFull || isDiskFull(error))
    return { message: `no space left on this device (${plain(message)})`, code: 'SQL_FULL', ...place }
  return { message: plain(message), code: toCode(error), ...place }
}

function toCode(error: unknown): SqlFailure['code'] {
  // only SQLite's own errors may be the statement's fault
  if (!sqlite || !(error instanceof sqlite.SQLite3Error)) return 'SQL_BROKEN'
  const { SQLITE_CANTOPEN, SQLITE_CORRUPT, SQLITE_IOERR, SQLITE_NOTADB } = sqlite.capi
  const kind = error.resultCode & 0xff
  if (kind === SQLITE_CORRUPT || kind === SQLITE_NOTADB) return 'SQL_DAMAGED'
  return kind === SQLITE_IOERR || kind === SQLITE_CANTOPEN ? 'SQL_BROKEN' : 'SQL_ERROR'
}

/** SQLite's own words, without the prefix that this library puts before them. */
const plain = (message: string) => message.replace(/^SQLITE_\w+: sqlite3 result code \d+: /, '')
