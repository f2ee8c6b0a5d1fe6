import { tagWarn } from '~/client/crash'
import { firebase } from '~/client/firebase'
import { dlog, named } from '~/client/log'
import type { Connection } from '~/model/sqlite/Sqlite'
import { type Database, platform } from '~/platform'
import { createAsyncQueue, wait } from '~/util/async'
import { now } from '~/util/clock'
import { FormError } from '~/util/formError'
import type { Logger } from '~/util/log'
import { isObject } from '~/util/value'
import type { Lack } from '../observable'
import { openSubscription } from '../subscription/openSubscription'
import { isPermissionDenied, type SubscriptionImpl } from '../subscription/SubscriptionImpl'
import type { SubscriptionListener } from '../subscription/SubscriptionListener'
import { Freshness } from './Freshness'
import { LocalStore } from './LocalStore'
import { Meanwhile } from './Meanwhile'
import { SyncHelper, type SyncState } from './SyncHelper'

const diagnostics = dlog('model/util/dao')

export interface DaoOptions {
  /** For work without screens: syncs only when asked. */
  background?: boolean
  log?: Logger
}

/** What the back end answers to "what has changed since …?". */
export interface RemoteChanges<V> {
  syncKey: string | null | undefined
  valuezObj: Record<string, V> | null | undefined
  /** The id of the server's present run, if it keeps a list of them. */
  serverRun?: string | null
  /**
   * A run that this device named and the server doesn't know any more: its data were put back to an older copy. `valuezObj` then holds
   * all that the server still has.
   */
  lostRun?: string
}

/**
 * When a batch of the stream came, and which changes of this device were unconfirmed then. The batch is applied later than that, and these
 * changes still win over it: it may hold the versions from before them.
 */
export interface Arrival {
  ms: number
  writes: Promise<readonly unknown[]>
}

/**
 * Keeps a path of the tree database in SQLite, from three sources: the live stream, syncs that go on from the last one's key, and this
 * device's own writes. Streams and syncs go through one queue.
 */
export abstract class BaseDao<V> extends LocalStore<V> implements SubscriptionListener {
  readonly background: boolean
  readonly database: Database
  readonly userKey: string
  private wasOpened = false
  /** The stream has brought something. */
  private hasHeard = false
  /** `isFilled` has been true, and stays so. */
  private filled = false
  private reading: Promise<SyncState> | undefined
  private subscription: SubscriptionImpl | undefined
  private readonly queue = createAsyncQueue()
  /** While a sync, whose turn it is in the queue, waits for its answer. */
  private readonly meanwhile = new Meanwhile()
  private readonly progress: SyncHelper
  private readonly freshness = new Freshness({
    isConnected: async () => (await this.database.ref('.info/connected').once('value')).val() === true,
    sync: () => this.detached(this.queue.add(this.syncWithLog)),
    change: () => this.emitChange(),
  })

  constructor(conn: Connection, database: Database, path: string, userKey: string, opts: DaoOptions = {}) {
    super(conn, path, opts.log ?? named('model/util/dao'))
    this.database = database
    this.userKey = userKey
    this.background = opts.background ?? false
    this.progress = new SyncHelper(conn, path)
  }

  /** A write of this device, readable when the promise settles. */
  abstract createUpdateDelete(value: V, key: string, opts?: object): Promise<void>
  /** Called before a sync asks. */
  protected async prepareSync(): Promise<void> {}
  /** What this device has written and the back end hasn't confirmed by now. */
  protected async unconfirmedWrites(): Promise<readonly unknown[]> {
    return []
  }
  /** Called before values are applied, with their number. */
  protected async prepareUpdate(_count: number, _arrival?: Arrival): Promise<void> {}
  protected abstract syncRemote(syncKey: string | null, serverRunz: readonly string[]): Promise<RemoteChanges<V>>
  /**
   * After the server's data were put back to an older copy. Gets all that the server still has, sends it what it has lost, and
   * returns what this device is to take over.
   */
  protected abstract offerAgain(valuezObj: Record<string, V>, lostRun: string): Promise<Record<string, V>>

  /** True with each sync that has brought what was missing; false once the connection ends, or a sync fails. */
  onContact(listener: (isInContact: boolean) => void): () => void {
    return this.freshness.onContact(listener)
  }

  async open(): Promise<void> {
    if (this.wasOpened) throw new Error('open() already called')
    this.wasOpened = true
    if (this.isClosed || this.background) return
    this.freshness.open()
    this.subscription = openSubscription(this.database, this.path, this.userKey, this)
  }

  /** Never fails: what could not be done is logged and reported, and the rest is done all the same. */
  async close(clear?: boolean): Promise<void> {
    if (this.isClosed) return
    this.log.debug(`close ${this.path}`)
    this.isClosed = true
    this.freshness.close()
    await this.closeStep(() => this.subscription?.close())
    if (!clear) return
    await this.closeStep(() => this.progress.clear())
    await this.closeStep(() => this.clear())
  }

  /** Catches up now. False when the back end can't be reached or refuses; fails when its answer can't be stored. */
  async sync(): Promise<boolean> {
    if (!this.isClosed) await this.queue.add(this.syncWithLog)
    return !this.freshness.hasFailed
  }

  /** A first sync has ended, now or in an earlier session. Until then, this device holds a part of what was recorded. */
  async isFilled(): Promise<boolean> {
    if (this.filled) return true
    // once for all the cards that ask at a start
    this.reading ??= this.progress.get().finally(() => {
      this.reading = undefined
    })
    // only ever set: the first sync may end while this is read
    if ((await this.reading).isFilled) this.filled = true
    return this.filled
  }

  /** Offline, what was here at the last contact is the answer: nothing is on its way that one could wait for. */
  async lacks(): Promise<Lack | undefined> {
    if (!(await this.isFilled())) return 'past'
    return (await this.freshness.isBehind()) ? 'latest' : undefined
  }

  /** Waits for the first sync, and tries it again where it has failed. False when the rest can't be had now. */
  async fill(): Promise<boolean> {
    if (await this.isFilled()) return true
    await this.queue.add(async () => {
      if (!(await this.isFilled())) await this.syncWithLog()
    })
    return this.isFilled()
  }

  /** For what was made on this device: nothing is missing, also before it has ever been online. */
  async setFilled(): Promise<void> {
    await this.conn.execAll([this.progress.stmtUpdate({ syncKey: null, serverRun: null })])
    this.filled = true
    this.emitChange()
  }

  /** Attaches a new stream, which starts a sync; with `clear`, everything is fetched again. */
  async resync(clear?: boolean): Promise<void> {
    if (this.isClosed) return
    // in the queue, or a sync that is running would write its key back afterwards
    if (clear) await this.queue.add(() => this.conn.execAll([this.progress.stmtForget()]))
    if (!this.isClosed) this.subscription?.disconnectReconnect()
  }

  onSubscriptionConnect({ reconnect }: { reconnect?: boolean }): void {
    if (this.isClosed) return
    this.log.debug(`onSubscriptionConnect ${this.path}`)
    diagnostics(`onSubscriptionConnect ${this.path}`)
    this.freshness.connected()
    if (reconnect) {
      // the second call of a connect. The sync of the first, for the new stream, may meet a connection that is only just coming back
      if (!this.freshness.hasFailed) return
      const pause = wait(1000)
      this.detached(this.queue.add(() => pause))
    }
    this.detached(this.queue.add(this.syncWithLog))
  }

  onSubscriptionDisconnect(): void {
    this.freshness.disconnected()
  }

  onSubscriptionUpdate(batch: unknown): void {
    // at once, or the dose of an hour ago would be missing for as long as a slow sync takes; and once more after its answer, which
    // may hold an older version
    this.detached(this.meanwhile.add(() => this.applyBatch(batch)))
    const arrival = { ms: performance.now(), writes: this.unconfirmedWrites() }
    // a failure is met when it is its turn
    arrival.writes.catch(() => undefined)
    this.detached(this.queue.add(() => this.applyBatch(batch, arrival)))
  }

  onSubscriptionError(error: unknown, isWarning: boolean): void {
    // a log-out takes the user's rights and queued writes away before the last answers come
    if (this.isClosed) this.log.debug('subscription', error)
    else if (isPermissionDenied(error)) {
      if (!firebase.auth.currentUser || this.hasHeard) this.log.debug('subscription', error)
    } else if (isWarning) this.log.error('subscription', error)
    else throw error
  }

  /** Without an arrival, it is applied while a sync waits for its answer: what was unconfirmed when that asked wins over it. */
  private async applyBatch(batch: unknown, arrival?: Arrival): Promise<void> {
    if (this.isClosed) return
    this.hasHeard = true
    this.log.debug(`onSubscriptionUpdate ${this.path}`, batch)
    const isSyncDue = !arrival || this.freshness.hasFailed
    if (isSyncDue && !(await this.knowsServer())) return
    const valuez = isObject(batch) ? Object.entries(batch as Record<string, V>) : []
    await this.unlessClosed('onSubscriptionUpdate', () => this.prepareUpdate(valuez.length, arrival))
    await this.apply('onSubscriptionUpdate', valuez)
  }

  /**
   * False while the server has been started again since the last sync. It may have gone back to a copy, and what it sends then be
   * older than what is here. The sync that is running or due tells them apart, and brings the batch as well.
   */
  private async knowsServer(): Promise<boolean> {
    const { serverRun } = await this.progress.get()
    return !serverRun || (await this.database.serverRunzFrom(serverRun)).at(-1) === serverRun
  }

  private readonly syncWithLog = async (): Promise<void> => {
    const text = `sync ${this.path} ${now().toISOString()}...`
    const write = (end: string) => {
      this.log.debug(text + end)
      diagnostics(text + end)
    }
    write('')
    try {
      await this.doSync()
      write('done')
    } catch (error) {
      write('failed')
      throw error
    }
  }

  private async doSync(): Promise<void> {
    if (this.isClosed) return
    const stored = await this.unlessClosed('_sync', () => this.progress.get())
    if (!stored || this.isClosed) return
    // what is on this device is shown first
    if (stored.syncKey !== null) await platform.host.afterFirstScreen()
    await this.freshness.follow(this.catchUp(stored))
  }

  private async catchUp(stored: SyncState): Promise<void> {
    await this.unlessClosed('_sync', () => this.prepareSync())
    const changes = await this.fetch(stored)
    if (!changes || this.isClosed) return
    const { syncKey = null, serverRun = null, lostRun } = changes
    let valuezObj = changes.valuezObj ?? {}
    if (lostRun) {
      const left = await this.unlessClosed('_sync', () => this.offerAgain(valuezObj, lostRun))
      if (!left || this.isClosed) return
      valuezObj = left
    }
    // the key comes last: a sync that ends half way is repeated from the old one
    const last = [
      ...(lostRun ? [this.progress.stmtForget()] : []),
      ...(stored.isFilled && syncKey === stored.syncKey && (!serverRun || serverRun === stored.serverRun)
        ? []
        : [this.progress.stmtUpdate({ syncKey, serverRun })]),
    ]
    const valuez = Object.entries(valuezObj)
    await this.unlessClosed('_sync', () => this.prepareUpdate(valuez.length))
    if (!(await this.apply('_sync', valuez, last))) return
    this.filled = true
    // an answer that found nothing counts from now on
    if (!stored.isFilled) this.emitChange()
    this.freshness.succeeded()
    this.log.debug(`_sync ${this.path}...done`)
  }

  private async fetch({ syncKey, serverRun }: SyncState): Promise<RemoteChanges<V> | undefined> {
    try {
      return await this.meanwhile.during(async () =>
        this.syncRemote(syncKey, await this.database.serverRunzFrom(serverRun)),
      )
    } catch (error) {
      this.freshness.failed()
      const form = error instanceof FormError ? error.formError.form : undefined
      if (form === 'disconnectedNetwork') this.log.debug(`_sync ${this.path} postponed until connected`)
      else if (form === 'serverError') this.log.error(`WARN _sync ${this.path} failed`, error)
      else throw error
      return undefined
    }
  }

  private async closeStep(step: () => unknown): Promise<void> {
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
  private detached(task: Promise<unknown>): void {
    task.catch((error) => {
      this.freshness.failed()
      this.log.error(`sync ${this.path}`, error)
      tagWarn(error)
    })
  }
}
