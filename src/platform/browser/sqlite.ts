import { wait } from '~/util/async'
import type { SqliteDriver, SqliteService, SqlRow, SqlStatement } from '../stores'
import type { SqlCall, SqlResult } from './sqliteWorker'
import { type SpareWorker, type SqlCallError, WorkerCalls } from './workerCalls'

type DatabaseCall = Extract<SqlCall, { db: string }>

/** Who may use the stored data at the moment; see `singleTab`. */
export interface Lease {
  /** Settles once this tab may use them again. */
  enter(): Promise<void>
}

/** What the user has to know of their storage. */
export interface StorageNotices {
  /** The browser keeps nothing. */
  volatile(): void
  /** False when that was done a moment ago, too: on a broken disk it would never end. */
  mayStartAfresh(): boolean
  /** The database is empty now, and the app begins again as on a new phone. */
  startedAfresh(): void
  /** Nothing can be read or stored until the user tries again. */
  unusable(): void
}

/**
 * SQLite in a worker on the browser's private files. While this tab sleeps, the worker is gone and the files are free for
 * another tab; the next call starts it again.
 *
 * Files and workers break: Safari closes the files while the phone sleeps, a disk loses a page, a worker dies. Then a new worker
 * opens the files and makes the unanswered calls, so that nobody above hears of it. A database that isn't sound any more is
 * replaced by an empty one, which fills like that of a new phone.
 */
export class BrowserSqlite implements SqliteService {
  persistent = true
  private worker: WorkerCalls | undefined
  private starting: Promise<void> | undefined
  private isStarted = false
  private stopping: Promise<unknown> | undefined
  /** Once the files were open, a refusal is a failure: going on in memory would show an empty app. */
  private hadFiles = false
  /** The open databases, each with the tables whose rows are nowhere else. */
  private readonly databases = new Map<string, readonly string[]>()

  constructor(
    private readonly directory: string,
    private readonly lease: Lease,
    private readonly notices: StorageNotices,
    private readonly spare?: SpareWorker,
  ) {}

  /** Starts the worker ahead of the first call, which reports what went wrong. */
  prepare(): void {
    if (!this.starting) this.begin(this.start())
  }

  async open(name: string, irreplaceable: readonly string[] = []): Promise<SqliteDriver> {
    if (!/^\w[\w.-]*$/.test(name)) throw new Error(`invalid database name '${name}'`)
    this.databases.set(name, irreplaceable)
    await this.call({ call: 'open', db: name })
    return new Driver((body) => this.call(body), name)
  }

  async delete(name: string): Promise<void> {
    await this.call({ call: 'delete', db: name })
    this.databases.delete(name)
  }

  /** Gives the files up as soon as no statement runs. False when nothing is stored that another tab could use. */
  async sleep(): Promise<boolean> {
    await this.starting?.catch(() => undefined)
    while (this.persistent && this.worker?.isBusy) {
      await this.worker.untilIdle()
      // what ended the last call may be a failure, and a new worker on its way
      await this.starting?.catch(() => undefined)
    }
    if (this.persistent && this.worker) {
      this.stopping = this.worker.stop()
      this.forget()
    }
    await this.stopping
    return this.persistent
  }

  /** Like `sleep`, in one step, for a tab that is frozen right after; false while a statement runs. */
  sleepNow(): boolean {
    if (!this.persistent || this.worker?.isBusy || (this.starting && !this.isStarted)) return false
    this.worker?.terminate()
    this.forget()
    return true
  }

  private async call(body: DatabaseCall): Promise<unknown> {
    for (let failures = 0; ; ) {
      // it may fall asleep again right after it started
      do await this.started()
      while (!this.worker)
      const { worker } = this
      try {
        return await worker.send(body)
      } catch (thrown) {
        const error = thrown as SqlCallError
        if (!error.isLast || !this.persistent) throw error
        if (error.code !== 'SQL_UNANSWERED') failures++
        // a check doesn't find all damage
        const damaged = failures > 1 && error.code === 'SQL_DAMAGED' ? body.db : undefined
        if (this.worker === worker && this.isStarted) this.begin(this.startAgain(worker, damaged))
        if (failures > 1 && !damaged) throw error
      }
    }
  }

  private async started(): Promise<void> {
    this.prepare()
    try {
      await this.starting
    } catch (error) {
      const { code } = error as SqlCallError
      if (code === 'SQL_IN_USE' || code === 'SQL_FULL') throw error
      console.error('the database can’t be used', error)
      this.notices.unusable()
      await new Promise(() => undefined)
    }
  }

  private begin(start: Promise<void>): void {
    this.isStarted = false
    this.starting = start.then(
      () => {
        this.isStarted = true
      },
      (error: unknown) => {
        this.worker?.terminate()
        this.forget()
        throw error
      },
    )
    this.starting.catch(() => undefined)
  }

  private forget(): void {
    this.worker = undefined
    this.starting = undefined
  }

  private async start(): Promise<void> {
    // the tab that waits for the files gets them first
    if (this.stopping) await this.stopping.then(() => wait(0))
    await this.lease.enter()
    this.worker = new WorkerCalls(this.spare?.take())
    const { directory, hadFiles } = this
    const persistent = await this.worker.send({ call: 'start', directory, hadFiles })
    if (this.persistent && !persistent) this.notices.volatile()
    this.persistent = persistent === true
    this.hadFiles ||= this.persistent
  }

  private async startAgain(broken: WorkerCalls, damaged: string | undefined): Promise<void> {
    await broken.stop()
    await this.start()
    for (const [db, irreplaceable] of this.databases)
      if (db === damaged || !(await this.isSound(db))) await this.startAfresh(db, irreplaceable)
  }

  private async isSound(db: string, isSecond = false): Promise<boolean> {
    try {
      return (await this.worker?.send({ call: 'check', db })) === true
    } catch (error) {
      const { code } = error as SqlCallError
      if (code === 'SQL_FULL') throw error
      if (code === 'SQL_DAMAGED' || isSecond) return false
    }
    // files that can't be read may be readable in a moment, and without a network they are all that the user has
    await this.worker?.stop()
    await wait(1000)
    await this.start()
    return this.isSound(db, true)
  }

  private async startAfresh(db: string, irreplaceable: readonly string[]): Promise<void> {
    if (!this.notices.mayStartAfresh()) throw new Error(`'${db}' is damaged again`)
    await this.worker?.send({ call: 'startAfresh', db, keep: irreplaceable })
    await this.worker?.stop()
    this.notices.startedAfresh()
    await new Promise(() => undefined)
  }
}

class Driver implements SqliteDriver {
  private closed = false

  constructor(
    private readonly call: (body: DatabaseCall) => Promise<unknown>,
    private readonly db: string,
  ) {}

  async run(statement: SqlStatement): Promise<{ rows: SqlRow[]; changes: number }> {
    this.checkOpen()
    const { columns, values, changes } = (await this.call({ call: 'run', db: this.db, statement })) as SqlResult
    const rows: SqlRow[] = []
    for (let at = 0; at < values.length; at += columns.length) {
      const row: SqlRow = {}
      for (let i = 0; i < columns.length; i++) row[columns[i] as string] = values[at + i] ?? null
      rows.push(row)
    }
    return { rows, changes }
  }

  async runAll(statements: readonly SqlStatement[]): Promise<void> {
    this.checkOpen()
    await this.call({ call: 'runAll', db: this.db, statements })
  }

  async close(): Promise<void> {
    this.closed = true
  }

  private checkOpen(): void {
    if (this.closed) throw Object.assign(new Error('the database is closed'), { code: 'SQL_CLOSED' })
  }
}
