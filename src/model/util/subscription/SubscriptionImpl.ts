import { dlog, named } from '~/client/log'
import type { Database, DatabaseQuery, DatabaseReference, DataSnapshot } from '~/platform'
import { wait } from '~/util/async'
import { nanoTime } from '~/util/clock'
import { codeOf } from '~/util/toError'
import * as appState from '../appState'
import { ConnectionModel } from './ConnectionModel'
import type { SubscriptionListener } from './SubscriptionListener'

const log = named('model/util/subscription')
const diagnostics = dlog('model/util/subscription')

const MAX_BATCHES_PER_SECOND = 10
const monotonicMs = () => nanoTime() / 1_000_000
export const isPermissionDenied = (error: unknown): boolean => codeOf(error) === 'database/permission-denied'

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
  private isOpen: boolean | null = null
  private rateInfo = { count: 0, prevDts: 0 }
  private attachment: Attachment | null = null
  private connectionModel: ConnectionModel | null = null

  constructor(database: Database, path: string, userKey: string, subscriptionListener: SubscriptionListener) {
    this.database = database
    this.path = path
    this.userKey = userKey
    this.subscriptionListener = subscriptionListener
  }

  open(): void {
    if (this.isOpen !== null) throw new Error('open() already called')
    this.isOpen = true
    log.debug(`open ${this.path}`)
    this.connectionModel = new ConnectionModel(appState, this.database, this.handleConnectedValue)
    this.connectionModel.open()
  }

  close(): void {
    if (!this.isOpen) return
    this.isOpen = false
    log.debug(`close ${this.path}`)
    this.connectionModel?.close()
    this.offStream()
  }

  /** A new stream under a new key, and with it a sync; while offline, the next connect brings it. */
  disconnectReconnect(): void {
    this.offStream()
    this.reconnect()
  }

  private readonly handleConnectedValue = (connected: boolean): void => {
    log.debug(`connected=${connected}`)
    diagnostics(`connected=${connected}`)
    if (!connected) {
      this.offStream()
      this.subscriptionListener.onSubscriptionDisconnect()
      return
    }
    try {
      this.reconnect()
      this.subscriptionListener.onSubscriptionConnect({ reconnect: true })
    } catch (error) {
      this.handleError(error)
    }
  }

  /** At most one stream at a time: whatever is attached goes first. */
  private reconnect(): void {
    if (!this.isOpen || !this.connectionModel?.isConnected()) return
    this.offStream()
    try {
      this.onStream()
    } catch (error) {
      this.offStream()
      throw error
    }
  }

  private onStream(): void {
    const { path, userKey } = this
    const entry = this.database.ref(`subscriptionz/${path}/${userKey}`).push()
    const stream = this.database.ref(`streamz/${path}/${userKey}/${entry.key}`).orderByKey()
    const place = `subscription.onStream ${path}`
    log.debug(`_onStream ${path}/${userKey}/${entry.key}`)

    // before the entry is written: if the device vanishes in between, the server removes the entry all the same
    entry
      .onDisconnect()
      .remove()
      .catch(this.warn(`${place} subscriptionz.onDisconnect: `))
    const written = entry.set(true)
    written.catch((error) => this.handleError(prefixed(error, `${place}: `)))
    const accepted = written.then(
      () => true,
      () => false,
    )
    this.attachment = { entry, stream, accepted }
    entry.on('value', this.handleSubscriptionValue, this.warn(`${place} subscriptionz.on: `))
    stream.ref
      .onDisconnect()
      .remove()
      .catch(this.warn(`${place} streamz.onDisconnect: `))
    stream.on('child_added', this.handleStreamChildAdded, this.warn(`${place} streamz.on: `))
    this.subscriptionListener.onSubscriptionConnect({})
  }

  private offStream(): void {
    const attachment = this.attachment
    if (!attachment) return
    log.debug(`_offStream ${this.path}`)
    this.attachment = null
    // first, or our own removal of the entry would look like a lost subscription
    attachment.stream.off('child_added', this.handleStreamChildAdded)
    attachment.entry.off('value', this.handleSubscriptionValue)
    const handleError = (error: unknown) => {
      // at log-out the user is signed out already
      if (this.isOpen || !isPermissionDenied(error))
        this.handleWarn(prefixed(error, `subscription.offStream ${this.path}: `))
    }
    attachment.stream.ref.remove().catch(handleError)
    attachment.entry.remove().catch(handleError)
  }

  private readonly handleSubscriptionValue = async (snapshot: DataSnapshot): Promise<void> => {
    const attachment = this.attachment
    log.debug(`_subscriptionValue ${this.path} ${snapshot.val()}`)
    if (!this.isOpen || !attachment || snapshot.val()) return
    // A refused entry also comes back as null. Attaching again at once would be refused again, for ever; the next connect tries.
    if (!(await attachment.accepted) || attachment !== this.attachment) return
    try {
      this.disconnectReconnect()
    } catch (error) {
      this.handleError(error)
    }
  }

  private readonly handleStreamChildAdded = async (snapshot: DataSnapshot): Promise<void> => {
    try {
      await this.streamChildAdded(snapshot)
    } catch (error) {
      this.handleError(error)
    }
  }

  private async streamChildAdded(snapshot: DataSnapshot): Promise<void> {
    log.debug(`_streamChildAdded ${this.path}`)
    if (this.isOpen && this.isRateLimitExceeded()) return this.pause()
    const { key } = snapshot
    if (!this.isOpen || !key || !this.attachment) return
    const batch = snapshot.val()
    this.attachment.stream.ref.update({ [key]: null }).catch(this.warn(`subscription.streamChildAdded ${this.path}: `))
    this.subscriptionListener.onSubscriptionUpdate(batch)
  }

  /** A flood of batches costs more than one sync, which brings the same. */
  private async pause(): Promise<void> {
    const text = `_streamChildAdded ${this.path} _isRateLimited=true, re-subscribing...`
    log.debug(text)
    this.offStream()
    await wait(5000 + Math.random() * 10_000)
    // a connect may have attached a stream in the meantime
    if (!this.isOpen || this.attachment) return
    this.reconnect()
    log.debug(`${text}done`)
  }

  private isRateLimitExceeded(): boolean {
    const dts = monotonicMs()
    const { count, prevDts } = this.rateInfo
    if (dts - prevDts >= 1000) this.rateInfo = { count: 1, prevDts: dts }
    else if (count + 1 >= MAX_BATCHES_PER_SECOND) {
      this.rateInfo = { count: 0, prevDts: 0 }
      return true
    } else this.rateInfo = { count: count + 1, prevDts }
    return false
  }

  private readonly handleError = (error: unknown, isWarning = false): void =>
    this.subscriptionListener.onSubscriptionError(error, isWarning)
  private readonly handleWarn = (error: unknown): void => this.handleError(error, true)
  private readonly warn = (text: string) => (error: unknown) => this.handleWarn(prefixed(error, text))
}

function prefixed(error: unknown, text: string): Error {
  const result = error instanceof Error ? error : new Error(String(error))
  result.message = text + result.message
  return result
}
