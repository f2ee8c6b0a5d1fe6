import { tagWarn } from '~/client/crash'
import { firebase } from '~/client/firebase'
import { dlog, named } from '~/client/log'
import { type Connection, isSqlClosed, type Query, type SqlError, type SqlFragment } from '~/model/sqlite/Sqlite'
import type { Database } from '~/platform'
import { createAsyncQueue, throttle, wait } from '~/util/async'
import { now } from '~/util/clock'
import { EventEmitter } from '~/util/emitter'
import { FormError } from '~/util/formError'
import type { Logger } from '~/util/log'
import { isObject } from '~/util/value'
import { isPermissionDenied, Subscription } from '../subscription/Subscription'
import { SyncHelper } from './SyncHelper'

const diagnostics = dlog('model/util/dao')

export interface DaoOptions {
  /** For work without screens: syncs only when asked. */
  background?: boolean | undefined
  log?: Logger
}

/** What the back end answers to "what has changed since …?". */
export interface RemoteChanges<V> {
  syncKey: string | null | undefined
  valuezObj: Record<string, V> | null | undefined
}

type Valuez<V> = readonly (readonly [key: string, value: V])[]

const MAX_STATEMENTS = 500

class BackgroundSubscription extends Subscription {
  static override open(): BackgroundSubscription {
    return new BackgroundSubscription()
  }
}

/**
 * Mirrors a path of the tree database into SQLite, from three sources: the live stream, full syncs from the last sync key on,
 * and this device's own writes. Streams and syncs go through one queue.
 */
export abstract class BaseDao<V> extends Subscription.Listener {
  readonly background: boolean
  readonly conn: Connection
  readonly database: Database
  readonly path: string
  readonly userKey: string
  /** Passes a query on to the connection. */
  readonly q: Query
  protected readonly log: Logger
  protected readonly _emitter = new EventEmitter<{ change: [] }>()
  protected _isOpen = true
  private _firstLoaded = false
  private _needsSync = false
  private readonly _q = createAsyncQueue()
  private readonly _sh: SyncHelper
  private _wasOpened = false
  private _subscription: Subscription | null = null

  constructor(conn: Connection, database: Database, path: string, userKey: string, opts: DaoOptions = {}) {
    super()
    this.conn = conn
    this.database = database
    this.path = path
    this.userKey = userKey
    this.background = opts.background ?? false
    this.log = opts.log ?? named('model/util/dao')
    this.q = conn.q
    this._sh = new SyncHelper(conn, path)
  }

  /** A write of this device, readable when the promise settles. */
  abstract createUpdateDelete(value: V, key: string, opts?: object): Promise<void>
  protected abstract _clear(): Promise<void>
  /** The statements that apply values of the back end. Long lists are handed over in slices. */
  protected abstract _stmtzUpdateAll(valuez: Valuez<V>): SqlFragment[]
  /** Called before them with the number of values that come. */
  protected async _prepareUpdate(_count: number): Promise<void> {}
  protected abstract _syncRemote(syncKey: string | null): Promise<RemoteChanges<V>>

  on(listener: () => void, context?: unknown): () => void {
    return this._emitter.on('change', listener, context)
  }

  off(listener: () => void, context?: unknown): void {
    this._emitter.off('change', listener, context)
  }

  async open(): Promise<void> {
    if (this._wasOpened) throw new Error('open() already called')
    this._wasOpened = true
    if (!this._isOpen) return
    this._subscription = this.background ? BackgroundSubscription.open() : Subscription.open(this.database, this.path, this.userKey, this)
  }

  /** Never fails: what could not be done is logged and reported, and the rest is done all the same. */
  async close(clear?: boolean): Promise<void> {
    if (!this._isOpen) return
    this.log.debug(`close ${this.path}`)
    this._isOpen = false
    await this._closeStep(() => this._subscription?.close())
    if (!clear) return
    await this._closeStep(() => this._sh.clear())
    await this._closeStep(() => this._clear())
  }

  /** Catches up now; fails when that fails for another reason than the network. */
  async sync(): Promise<void> {
    if (this._isOpen) await this._q.add(this._syncWithLog)
  }

  /** Attaches a new stream, which starts a full sync; with `clear`, everything is fetched again. */
  async resync(clear?: boolean): Promise<void> {
    if (!this._isOpen) return
    // in the queue, or a sync that is running would write its key back afterwards
    if (clear) await this._q.add(() => this._sh.clear())
    if (this._isOpen) this._subscription?.disconnectReconnect()
  }

  override onSubscriptionConnect({ reconnect }: { reconnect?: boolean }): void {
    if (!this._isOpen) return
    this.log.debug(`onSubscriptionConnect ${this.path}`)
    diagnostics(`onSubscriptionConnect ${this.path}`)
    if (reconnect) {
      if (!this._needsSync) return
      // the sync of the new stream may have met a connection that was only just coming back
      const second = wait(1000)
      this._detached(this._q.add(() => second))
    }
    this._detached(this._q.add(this._syncWithLog))
  }

  override onSubscriptionUpdate(batch: unknown): void {
    this._detached(this._q.add(() => this._applyBatch(batch)))
  }

  override onSubscriptionError(error: unknown, isWarning: boolean): void {
    // a log-out takes the user's rights and queued writes away before the last answers come
    if (!this._isOpen) this.log.debug('subscription', error)
    else if (isPermissionDenied(error)) {
      if (!firebase.auth.currentUser || this._firstLoaded) this.log.debug('subscription', error)
    } else if (isWarning) this.log.error('subscription', error)
    else throw error
  }

  /** At once in a quiet moment; what follows within 250 ms is told together, since every open view answers with a query. */
  protected readonly _emitChange = throttle(() => {
    if (!this._isOpen) return
    this.log.debug(`_emit ${this.path}`)
    this._emitter.emit('change')
  }, 250)

  private async _applyBatch(batch: unknown): Promise<void> {
    if (!this._isOpen) return
    this._firstLoaded = true
    this.log.debug(`onSubscriptionUpdate ${this.path}`, batch)
    await this._apply('onSubscriptionUpdate', isObject(batch) ? (Object.entries(batch) as [string, V][]) : [])
  }

  private readonly _syncWithLog = async (): Promise<void> => {
    const text = `sync ${this.path} ${now().toISOString()}...`
    const write = (end: string) => {
      this.log.debug(text + end)
      diagnostics(text + end)
    }
    write('')
    try {
      await this._sync()
      write('done')
    } catch (error) {
      write('failed')
      throw error
    }
  }

  private async _sync(): Promise<void> {
    if (!this._isOpen) return
    const stored = await this._unlessClosed('_sync', () => this._sh.get())
    if (!stored || !this._isOpen) return
    const changes = await this._fetch(stored.syncKey)
    if (!changes || !this._isOpen) return
    const { syncKey, valuezObj } = changes
    // the key comes last: a sync that ends half way is repeated from the old one
    const last = syncKey === stored.syncKey ? [] : [this._sh.stmtUpdate(syncKey)]
    if (!(await this._apply('_sync', Object.entries(valuezObj ?? {}), last))) return
    this._needsSync = false
    this.log.debug(`_sync ${this.path}...done`)
  }

  private async _fetch(syncKey: string | null): Promise<RemoteChanges<V> | undefined> {
    try {
      return await this._syncRemote(syncKey)
    } catch (error) {
      this._needsSync = true
      const form = error instanceof FormError ? error.formError.form : undefined
      if (form === 'disconnectedNetwork') this.log.debug(`_sync ${this.path} postponed until connected`)
      else if (form === 'serverError') this.log.error(`WARN _sync ${this.path} failed`, error)
      else throw error
      return undefined
    }
  }

  /**
   * Writes in chunks, each announced. Statements are made right before they run, so that they know of every local write that
   * came before them. False when the store was closed before the end.
   */
  private async _apply(name: string, valuez: Valuez<V>, last: readonly SqlFragment[] = []): Promise<boolean> {
    await this._unlessClosed(name, () => this._prepareUpdate(valuez.length))
    for (let i = 0; i === 0 || i < valuez.length; i += MAX_STATEMENTS) {
      const statements = this._stmtzUpdateAll(valuez.slice(i, i + MAX_STATEMENTS))
      if (i + MAX_STATEMENTS >= valuez.length) statements.push(...last)
      for (let j = 0; j < statements.length; j += MAX_STATEMENTS) {
        const chunk = statements.slice(j, j + MAX_STATEMENTS)
        const done = await this._unlessClosed(name, () => this.conn.execAll(chunk).then(() => true))
        if (!done || !this._isOpen) return false
        this._emitChange()
      }
    }
    return true
  }

  /** A log-out closes the database under whatever still runs; that is no failure. */
  protected async _unlessClosed<T>(name: string, task: () => Promise<T>): Promise<T | undefined> {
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

  private async _closeStep(step: () => unknown): Promise<void> {
    try {
      await step()
    } catch (error) {
      this.log.error('close', error)
      const reason = error instanceof Error ? error : new Error(String(error))
      reason.message = `BaseDao.close() error: ${reason.message}`
      tagWarn(reason)
    }
  }

  /** A failed sync or batch has no caller to tell. The next sync fetches the same again, since the key has not moved. */
  private _detached(task: Promise<unknown>): void {
    task.catch((error) => {
      this._needsSync = true
      this.log.error(`sync ${this.path}`, error)
      tagWarn(error)
    })
  }
}
