import { closeSync, fdatasync, openSync } from 'node:fs'
import { promisify } from 'node:util'
import { Worker } from 'node:worker_threads'
import Database from 'libsql'

type Param = string | number | null
type Row = (string | number | null)[]

const flush = promisify(fdatasync)

/** After so many writes the log is moved into the database file. */
const WRITES_PER_CHECKPOINT = 2000
/** So long a program that holds the lock is waited for. */
const BUSY_MS = 5000

/**
 * The embedded database file, the only place that knows which package opens it. A commit survives a kill of the process at
 * once, and a power cut as soon as `durable` settles: the disk is waited for beside the work, once for all commits made
 * meanwhile, since waiting within each would hold up every family.
 */
export class Sql {
  private readonly db: Database.Database
  private readonly statements = new Map<string, Database.Statement>()
  private readonly walFile: number | null = null
  private depth = 0
  /** Something was committed that no flush has begun to cover. */
  private unflushed = false
  private flushing: Promise<void> | null = null
  private nextFlush: Promise<void> | null = null
  private writes = 0
  private checkpointer: Worker | null = null
  private emptying: NodeJS.Timeout | undefined

  constructor(private readonly file: string) {
    this.db = new Database(file)
    this.db.exec(`pragma busy_timeout = ${BUSY_MS}`)
    this.db.exec('pragma journal_mode = wal')
    // what is deleted is overwritten, instead of lying in the file until its place is needed
    this.db.exec('pragma main.secure_delete = on')
    if (file !== ':memory:') {
      this.emptyLog()
      // a first write with full care makes the log file and its place in the folder durable
      this.db.exec('pragma synchronous = full')
      this.db.exec(`pragma user_version = ${this.version || 1}`)
      this.db.exec('pragma synchronous = normal')
      // the checkpointer is usually earlier; this bounds the log where it can't keep up
      this.db.exec('pragma wal_autocheckpoint = 25000')
      this.walFile = openSync(`${file}-wal`, 'r+')
    }
    this.db.exec('pragma temp_store = memory')
    this.db.exec('pragma cache_size = -65536')
  }

  exec(sql: string): void {
    this.db.exec(sql)
  }

  all<T extends Row>(sql: string, ...params: Param[]): T[] {
    return params.every(isStorable) ? this.use(sql, true, (statement) => statement.all(...params) as T[]) : []
  }

  get<T extends Row>(sql: string, ...params: Param[]): T | undefined {
    return params.every(isStorable)
      ? this.use(sql, true, (statement) => statement.get(...params) as T | undefined)
      : undefined
  }

  /** Gives the number of rows changed. */
  run(sql: string, ...params: Param[]): number {
    this.unflushed = true
    if (++this.writes >= WRITES_PER_CHECKPOINT && this.walFile !== null) this.checkpoint()
    return this.atomic(() => this.runInMemory(sql, ...params))
  }

  /** As `run`, for tables that live in memory and have nothing to flush. */
  runInMemory(sql: string, ...params: Param[]): number {
    if (!params.every(isStorable)) throw new Error('a text would not come back from the database as it is')
    return this.use(sql, false, (statement) => statement.run(...params).changes)
  }

  /** Settles once all that was committed before the call is on the disk; null when it is there already. */
  durable(): Promise<void> | null {
    const { walFile } = this
    if (walFile === null) return null
    if (!this.unflushed) return this.flushing
    const begin = () => {
      this.nextFlush = null
      this.unflushed = false
      this.flushing = flush(walFile)
        .catch((error: unknown) => {
          // a client sends its write again, which then changes nothing, and must not be told that it is safe for that
          this.unflushed = true
          throw error
        })
        .finally(() => {
          this.flushing = null
        })
      return this.flushing
    }
    this.nextFlush ??= (this.flushing ?? Promise.resolve()).then(begin, begin)
    return this.nextFlush
  }

  /** All of it or nothing. Inside another one it joins that. */
  atomic<T>(work: () => T): T {
    if (this.depth) return work()
    // the lock is waited for here: a statement that meets it stays unfinished, and no commit succeeds after that
    this.db.exec('begin immediate')
    this.depth++
    try {
      const result = work()
      this.db.exec('commit')
      return result
    } catch (error) {
      // a full disk may have rolled back already, and that must not hide the first error
      if (this.db.inTransaction) this.db.exec('rollback')
      throw error
    } finally {
      this.depth--
    }
  }

  async close(): Promise<void> {
    await this.durable()
    const { checkpointer } = this
    if (checkpointer) {
      const ended = new Promise((resolve) => checkpointer.once('exit', resolve))
      checkpointer.ref()
      checkpointer.postMessage('end')
      await ended
    }
    this.statements.clear()
    clearTimeout(this.emptying)
    if (this.walFile !== null) this.truncateLog(BUSY_MS)
    this.db.close()
    if (this.walFile !== null) closeSync(this.walFile)
  }

  /** Does what stored data need once, unless an earlier start has done it. The steps are numbered from 2 on. */
  upgrade(version: number, step: () => void): void {
    if (version <= this.version) return
    this.atomic(() => {
      step()
      this.db.exec(`pragma user_version = ${version}`)
    })
  }

  private get version(): number {
    return this.get<[number]>('pragma user_version')?.[0] ?? 0
  }

  /**
   * The log holds the pages as they were before, with all that has been deleted since. While somebody reads it, as a backup does for
   * seconds, it stays. It is then tried again, since waiting for them would hold up everybody.
   */
  emptyLog(): void {
    clearTimeout(this.emptying)
    let isEmpty = false
    try {
      isEmpty = this.truncateLog(0)
    } catch (error) {
      if (!isStorageFailure(error)) throw error
      process.emitWarning(error as Error)
    }
    if (!isEmpty) this.emptying = setTimeout(() => this.emptyLog(), 1000).unref()
  }

  /** False when others still use it after so long. */
  private truncateLog(waitMs: number): boolean {
    this.db.exec(`pragma busy_timeout = ${waitMs}`)
    try {
      const [[isBusy]] = this.db.prepare('pragma main.wal_checkpoint(truncate)').raw().all() as [[number]]
      return !isBusy
    } finally {
      this.db.exec(`pragma busy_timeout = ${BUSY_MS}`)
    }
  }

  private checkpoint(): void {
    this.writes = 0
    if (!this.checkpointer) {
      const worker = new Worker(new URL('./checkpoint.mjs', import.meta.url), { workerData: this.file })
      worker.unref()
      // without it the log is moved by the commit that finds it too long, which is only slower
      worker.on('error', (error) => process.emitWarning(error))
      worker.on('exit', () => {
        this.checkpointer = null
      })
      this.checkpointer = worker
    }
    this.checkpointer.postMessage('begin')
  }

  private use<T>(sql: string, reads: boolean, work: (statement: Database.Statement) => T): T {
    try {
      return work(this.statement(sql, reads))
    } catch (error) {
      // one that met a damaged page would fail once more, for a record that has no part in it
      this.statements.delete(sql)
      throw error
    }
  }

  private statement(sql: string, reads: boolean): Database.Statement {
    let statement = this.statements.get(sql)
    if (!statement) {
      statement = this.db.prepare(sql)
      if (reads) statement.raw()
      this.statements.set(sql, statement)
    }
    return statement
  }
}

/** Reads from the file of a server that is running, without taking a lock that the server needs. */
export function peek<T extends Row>(file: string, sql: string): T | undefined {
  const db = new Database(file)
  try {
    db.exec('pragma busy_timeout = 5000; pragma query_only = on')
    return db.prepare(sql).raw().all()[0] as T | undefined
  } finally {
    db.close()
  }
}

/** Copies the file of a server that may go on writing, as it is at one moment. `change` is done to the copy alone. */
export function copyDatabase(file: string, copy: string, change: string): void {
  const db = new Database(file)
  try {
    db.exec('pragma busy_timeout = 5000')
    db.prepare('vacuum into ?').run(copy)
  } finally {
    db.close()
  }
  const copied = new Database(copy)
  copied.exec(`pragma secure_delete = on; ${change}`)
  copied.close()
}

/**
 * A text comes back cut off at a NUL, and with half a character replaced, so that it would pass for another. Such a text is
 * never written, and equals nothing that is there.
 */
export const isStorable = (param: Param): boolean =>
  typeof param !== 'string' || !(param.includes('\0') || /\p{Surrogate}/u.test(param))

/**
 * True for failures of the disk or the file, which a later attempt may not meet. Damaged pages are none of them: whoever waited for
 * those would hold up all that has its place elsewhere.
 */
export const isStorageFailure = (error: unknown): boolean =>
  error instanceof Error &&
  'code' in error &&
  /^SQLITE_(FULL|IOERR|BUSY|LOCKED|CANTOPEN|READONLY)/.test(String(error.code))
