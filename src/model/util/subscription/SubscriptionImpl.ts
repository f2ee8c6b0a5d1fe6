import { dlog, named } from '~/client/log'
import type { Database, DatabaseQuery, DatabaseReference, DataSnapshot, ServiceError } from '~/platform'
import { wait } from '~/util/async'
import { nanoTime } from '~/util/clock'
import * as appState from '../appState'
import { ConnectionModel } from './ConnectionModel'
import type { SubscriptionListener } from './SubscriptionListener'

const log = named('model/util/subscription')
const diagnostics = dlog('model/util/subscription')

const MAX_BATCHES_PER_SECOND = 10
const monotonicMs = () => nanoTime() / 1_000_000
export const isPermissionDenied = (error: unknown): boolean => (error as ServiceError | null)?.code === 'database/permission-denied'

/** One stream and the entry that asks the back end to fill it, both under a key of their own. */
interface Attachment {
  readonly entry: DatabaseReference
  readonly stream: DatabaseQuery
  /** Whether the back end took the entry; false when it refused. */
  readonly accepted: Promise<boolean>
}

/** Listens for a store to the changes that others make, while the device is connected. */
export class SubscriptionImpl {
  readonly database: Database
  readonly path: string
  readonly userKey: string
  readonly subscriptionListener: SubscriptionListener
  private _isOpen: boolean | null = null
  private _rateInfo = { count: 0, prevDts: 0 }
  private _attachment: Attachment | null = null
  private _connectionModel: ConnectionModel | null = null

  constructor(database: Database, path: string, userKey: string, subscriptionListener: SubscriptionListener) {
    this.database = database
    this.path = path
    this.userKey = userKey
    this.subscriptionListener = subscriptionListener
  }

  open(): void {
    if (this._isOpen !== null) throw new Error('open() already called')
    this._isOpen = true
    log.debug(`open ${this.path}`)
    this._connectionModel = new ConnectionModel(appState, this.database, this._handleConnectedValue)
    this._connectionModel.open()
  }

  close(): void {
    if (!this._isOpen) return
    this._isOpen = false
    log.debug(`close ${this.path}`)
    this._connectionModel?.close()
    this._offStream()
  }

  /** A new stream under a new key, and with it a full sync; while offline, the next connect brings it. */
  disconnectReconnect(): void {
    this._offStream()
    this._reconnect()
  }

  private readonly _handleConnectedValue = (connected: boolean): void => {
    log.debug(`connected=${connected}`)
    diagnostics(`connected=${connected}`)
    if (!connected) {
      this._offStream()
      return
    }
    try {
      this._reconnect()
      this.subscriptionListener.onSubscriptionConnect({ reconnect: true })
    } catch (error) {
      this._handleError(error)
    }
  }

  /** At most one stream at a time: whatever is attached goes first. */
  private _reconnect(): void {
    if (!this._isOpen || !this._connectionModel?.isConnected()) return
    this._offStream()
    try {
      this._onStream()
    } catch (error) {
      this._offStream()
      throw error
    }
  }

  private _onStream(): void {
    const { path, userKey } = this
    const entry = this.database.ref(`subscriptionz/${path}/${userKey}`).push()
    const stream = this.database.ref(`streamz/${path}/${userKey}/${entry.key}`).orderByKey()
    const place = `subscription._onStream ${path}`
    log.debug(`_onStream ${path}/${userKey}/${entry.key}`)

    // asked for before the entry is written: a device that vanishes in between leaves no listener behind
    entry
      .onDisconnect()
      .remove()
      .catch(this._warn(`${place} subscriptionz.onDisconnect: `))
    const written = entry.set(true)
    written.catch((error) => this._handleError(prefixed(error, `${place}: `)))
    const accepted = written.then(
      () => true,
      () => false,
    )
    this._attachment = { entry, stream, accepted }
    entry.on('value', this._handleSubscriptionValue, this._warn(`${place} subscriptionz.on: `))
    stream.ref
      .onDisconnect()
      .remove()
      .catch(this._warn(`${place} streamz.onDisconnect: `))
    stream.on('child_added', this._handleStreamChildAdded, this._warn(`${place} streamz.on: `))
    this.subscriptionListener.onSubscriptionConnect({})
  }

  private _offStream(): void {
    const attachment = this._attachment
    if (!attachment) return
    log.debug(`_offStream ${this.path}`)
    this._attachment = null
    // first, or our own removal of the entry would look like a lost subscription
    attachment.stream.off('child_added', this._handleStreamChildAdded)
    attachment.entry.off('value', this._handleSubscriptionValue)
    const handleError = (error: unknown) => {
      // at log-out the user is signed out already
      if (this._isOpen || !isPermissionDenied(error)) this._handleWarn(prefixed(error, `subscription._offStream ${this.path}: `))
    }
    attachment.stream.ref.remove().catch(handleError)
    attachment.entry.remove().catch(handleError)
  }

  private readonly _handleSubscriptionValue = async (snapshot: DataSnapshot): Promise<void> => {
    const attachment = this._attachment
    log.debug(`_subscriptionValue ${this.path} ${snapshot.val()}`)
    if (!this._isOpen || !attachment || snapshot.val()) return
    // A refused entry also comes back as null. Attaching again at once would be refused again, for ever; the next connect tries.
    if (!(await attachment.accepted) || attachment !== this._attachment) return
    try {
      this.disconnectReconnect()
    } catch (error) {
      this._handleError(error)
    }
  }

  private readonly _handleStreamChildAdded = async (snapshot: DataSnapshot): Promise<void> => {
    try {
      await this._streamChildAdded(snapshot)
    } catch (error) {
      this._handleError(error)
    }
  }

  private async _streamChildAdded(snapshot: DataSnapshot): Promise<void> {
    log.debug(`_streamChildAdded ${this.path}`)
    if (this._isOpen && this._isRateLimitExceeded()) return this._pause()
    const { key } = snapshot
    if (!this._isOpen || !key || !this._attachment) return
    const batch = snapshot.val()
    this._attachment.stream.ref.update({ [key]: null }).catch(this._warn(`subscription._streamChildAdded ${this.path}: `))
    this.subscriptionListener.onSubscriptionUpdate(batch)
  }

  /** A flood of batches costs more than one full sync, which brings the same. */
  private async _pause(): Promise<void> {
    const text = `_streamChildAdded ${this.path} _isRateLimited=true, re-subscribing...`
    log.debug(text)
    this._offStream()
    await wait(5000 + Math.random() * 10_000)
    // a connect may have attached a stream in the meantime
    if (!this._isOpen || this._attachment) return
    this._reconnect()
    log.debug(`${text}done`)
  }

  private _isRateLimitExceeded(): boolean {
    const dts = monotonicMs()
    const { count, prevDts } = this._rateInfo
    if (dts - prevDts >= 1000) this._rateInfo = { count: 1, prevDts: dts }
    else if (count + 1 >= MAX_BATCHES_PER_SECOND) {
      this._rateInfo = { count: 0, prevDts: 0 }
      return true
    } else this._rateInfo = { count: count + 1, prevDts }
    return false
  }

  private readonly _handleError = (error: unknown, isWarning = false): void => this.subscriptionListener.onSubscriptionError(error, isWarning)
  private readonly _handleWarn = (error: unknown): void => this._handleError(error, true)
  private readonly _warn = (text: string) => (error: unknown) => this._handleWarn(prefixed(error, text))
}

function prefixed(error: unknown, text: string): Error {
  const result = error instanceof Error ? error : new Error(String(error))
  result.message = text + result.message
  return result
}
