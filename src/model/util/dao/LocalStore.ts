import { type Connection, isSqlClosed, type Query, type SqlError, type SqlFragment } from '~/model/sqlite/Sqlite'
import { throttle } from '~/util/async'
import { EventEmitter } from '~/util/emitter'
import type { Logger } from '~/util/log'

export type Valuez<V> = readonly (readonly [key: string, value: V])[]

const MAX_STATEMENTS = 500

/** What this device holds of a path of the tree database, in SQLite. Knows nothing of where it comes from. */
export abstract class LocalStore<V> {
  readonly conn: Connection
  readonly path: string
  /** Passes a query on to the connection. */
  readonly q: Query
  protected readonly log: Logger
  protected isClosed = false
  private readonly emitter = new EventEmitter<{ change: [] }>()

  constructor(conn: Connection, path: string, log: Logger) {
    this.conn = conn
    this.path = path
    this.q = conn.q
    this.log = log
  }

  /** The statements that apply values of the back end. Long lists are handed over in slices. */
  protected abstract stmtzUpdateAll(valuez: Valuez<V>): SqlFragment[]
  protected abstract clear(): Promise<void>

  on(listener: () => void, context?: unknown): () => void {
    return this.emitter.on('change', listener, context)
  }

  off(listener: () => void, context?: unknown): void {
    this.emitter.off('change', listener, context)
  }

  /** Tells the first change at once, and those of the next 250 ms together: every open view runs a query for each call. */
  protected readonly emitChange = throttle(() => {
    if (this.isClosed) return
    this.log.debug(`_emit ${this.path}`)
    this.emitter.emit('change')
  }, 250)

  /**
   * Writes in chunks, each announced, and `last` with the last of them. The statements for a slice of values are made right before it
   * is written, so that they know of every local write that came before them. Some values take several statements: a save between
   * the chunks of one slice may be undone in part, until its echo comes. False when the store was closed before the end.
   */
  protected async apply(name: string, valuez: Valuez<V>, last: readonly SqlFragment[] = []): Promise<boolean> {
    for (let i = 0; i === 0 || i < valuez.length; i += MAX_STATEMENTS) {
      const statements = this.stmtzUpdateAll(valuez.slice(i, i + MAX_STATEMENTS))
      if (i + MAX_STATEMENTS >= valuez.length) statements.push(...last)
      if (!(await this.write(name, statements))) return false
    }
    return true
  }

  private async write(name: string, statements: readonly SqlFragment[]): Promise<boolean> {
    for (let i = 0; i < statements.length; i += MAX_STATEMENTS) {
      const chunk = statements.slice(i, i + MAX_STATEMENTS)
      const done = await this.unlessClosed(name, () => this.conn.execAll(chunk).then(() => true))
      if (!done || this.isClosed) return false
      this.emitChange()
    }
    return true
  }

  /** A log-out closes the database under whatever still runs: that ends quietly, with a line in the log. */
  protected async unlessClosed<T>(name: string, task: () => Promise<T>): Promise<T | undefined> {
    try {
      return await task()
    } catch (error) {
      if (!isSqlClosed(error)) {
        const sql = (error as SqlError).stmt?.sql.replace(/\s+/g, ' ')
        this.log.error(`${name} sqlite error ${String(error)} query=${sql}`)
        throw error
      }
      this.log.error(name, error)
      return undefined
    }
  }
}
