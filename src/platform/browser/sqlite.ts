import { wait } from '~/util/async'
import type { SqliteDriver, SqliteService, SqlRow, SqlStatement } from '../stores'
import type { SqlAnswer, SqlCall, SqlRequest, SqlResult } from './sqliteWorker'

/** Who may use the stored data at the moment; see `singleTab`. */
export interface Lease {
  /** Settles once this tab may use them again. */
  enter(): Promise<void>
}

interface Waiting {
  resolve(result: unknown): void
  reject(error: Error): void
}

/**
 * SQLite in a worker on the browser's private files. While this tab sleeps, the worker is gone and the files are free for
 * another tab; the next call starts it again.
 */
export class BrowserSqlite implements SqliteService {
  persistent = true
  private worker: Worker | undefined
  private starting: Promise<void> | undefined
  private stopping: Promise<unknown> | undefined
  /** Once the files were open, a refusal is a failure: going on in memory would show an empty app. */
  private hadFiles = false
  private nextId = 0
  private readonly waiting = new Map<number, Waiting>()
  private idle: (() => void)[] = []

  constructor(
    private readonly directory: string,
    private readonly lease: Lease,
    private readonly onVolatile: () => void,
    private readonly spare?: SpareWorker,
  ) {}

  /** Starts the worker ahead of the first call, which reports what went wrong. */
  prepare(): void {
    this.starting ??= this.start()
    this.starting.catch(() => undefined)
  }

  async open(name: string): Promise<SqliteDriver> {
    if (!/^\w[\w.-]*$/.test(name)) throw new Error(`invalid database name '${name}'`)
    await this.call({ call: 'open', db: name })
    return new Driver((body) => this.call(body), name)
  }

  async delete(name: string): Promise<void> {
    await this.call({ call: 'delete', db: name })
  }

  /**
   * Gives the files up as soon as no statement runs. False when nothing is stored that another tab could use. The worker ends
   * itself: Chromium's page crashes when it is loaded anew right after its worker was terminated.
   */
  async sleep(): Promise<boolean> {
    await this.starting?.catch(() => undefined)
    while (this.persistent && this.waiting.size > 0) await new Promise<void>((resolve) => this.idle.push(resolve))
    if (this.persistent && this.worker) {
      // it ends itself after a failure too, which frees the files; the next start must not fail with it
      this.stopping = this.send({ call: 'stop' }).catch((error: unknown) =>
        console.warn('the database did not close cleanly', error),
      )
      this.worker = undefined
      this.starting = undefined
    }
    await this.stopping
    return this.persistent
  }

  /** Like `sleep`, in one step, for a tab that is frozen right after; false while a statement runs. */
  sleepNow(): boolean {
    if (!this.persistent || this.waiting.size > 0) return false
    this.worker?.terminate()
    this.worker = undefined
    this.starting = undefined
    return true
  }

  private async call(body: SqlCall): Promise<unknown> {
    // it may fall asleep again right after it started
    do {
      this.starting ??= this.start()
      await this.starting
    } while (!this.worker)
    return this.send(body)
  }

  private async start(): Promise<void> {
    try {
      // the tab that waits for the files gets them first
      if (this.stopping) await this.stopping.then(() => wait(0))
      await this.lease.enter()
      this.worker = this.spare?.take() ?? createWorker()
      this.worker.onmessage = ({ data }: MessageEvent<SqlAnswer>) => this.settle(data)
      this.worker.onerror = (event) =>
        this.fail(new Error(`the database can't start: ${event.message || 'its files could not be loaded'}`))
      const persistent = await this.send({ call: 'start', directory: this.directory, hadFiles: this.hadFiles })
      if (this.persistent && !persistent) this.onVolatile()
      this.persistent = persistent === true
      this.hadFiles ||= this.persistent
    } catch (error) {
      this.worker?.terminate()
      this.worker = undefined
      this.starting = undefined
      throw error
    }
  }

  private send(body: SqlCall): Promise<unknown> {
    return new Promise((resolve, reject) => {
      const request: SqlRequest = { id: this.nextId++, body }
      this.waiting.set(request.id, { resolve, reject })
      this.worker?.postMessage(request)
    })
  }

  private settle({ id, result, error }: SqlAnswer): void {
    const call = this.waiting.get(id)
    this.waiting.delete(id)
    if (error) call?.reject(Object.assign(new Error(error.message), error))
    else call?.resolve(result)
    if (this.waiting.size === 0) for (const resolve of this.idle.splice(0)) resolve()
  }

  private fail(error: Error): void {
    for (const id of [...this.waiting.keys()])
      this.settle({ id, error: { message: error.message, code: 'SQL_FAILED' } })
  }
}

const createWorker = () => new Worker(new URL('./sqliteWorker.ts', import.meta.url), { type: 'module', name: 'sqlite' })

/** Loads SQLite before it is known whether this tab may use the files, which it doesn't touch. */
export class SpareWorker {
  private worker: Worker | undefined = createWorker()

  constructor() {
    if (this.worker) this.worker.onerror = () => void this.take()
  }

  /** Nothing once it was taken, or when it failed: the next one says why. */
  take(): Worker | undefined {
    const { worker } = this
    this.worker = undefined
    return worker
  }
}

class Driver implements SqliteDriver {
  private closed = false

  constructor(
    private readonly call: (body: SqlCall) => Promise<unknown>,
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
