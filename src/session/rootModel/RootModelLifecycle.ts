import { clearDiagnosticLog } from '~/client/diagnosticLog'
import { named } from '~/client/log'
import type { RootModel, SqliteOpener } from '~/model/rootModel/RootModel'
import { type Auth, type Database, type Messaging, platform } from '~/platform'
import { createAsyncQueue } from '~/util/async'
import { setCurrentRootModel } from './currentRootModel'

export interface RootModelServices {
  readonly auth: Auth
  readonly database: Database
  readonly messaging: Messaging
  readonly sqlite: SqliteOpener
}

export type RootModelState =
  /** With an error, somebody is signed in and their data can't be opened. */
  | { readonly status: 'closed'; readonly error?: unknown }
  | { readonly status: 'transitioning' }
  | { readonly status: 'open'; readonly rootModel: RootModel }

export const CLOSED: RootModelState = Object.freeze({ status: 'closed' })
const TRANSITIONING: RootModelState = Object.freeze({ status: 'transitioning' })

/** The data layer, which nobody needs who isn't signed in. */
const loadRootModel = () => import('~/model/rootModel/RootModel')

/** Has everything ready for somebody who is about to sign in. */
export function prepareRootModel(): void {
  platform.sqlite.prepare()
  // the sign-in itself says what went wrong
  loadRootModel().catch(() => undefined)
}

const log = named('model/rootModel/useRootModelLifecycle')

/**
 * Opens the signed-in user's data and closes them again, one step at a time and in the order of the changes. A newer change
 * never interrupts a step: the older task finds out at its next check that nobody wants its result any more.
 */
export class RootModelLifecycle {
  /** Read when a task opens a model. */
  services: RootModelServices
  private readonly publish: (state: RootModelState) => void
  private readonly queue = createAsyncQueue()
  private latest = new AbortController()
  private open: { readonly rootModel: RootModel; readonly userKey: string } | null = null
  private ended = false
  /** Outlasts a session that has ended by itself. */
  private lastUserKey: string | null = null

  constructor(services: RootModelServices, publish: (state: RootModelState) => void) {
    this.services = services
    this.publish = publish
  }

  setUserKey(userKey: string | null): Promise<void> {
    this.latest.abort()
    if (this.ended) return Promise.resolve()
    const change = new AbortController()
    this.latest = change
    return this.queue.add(() => this.change(userKey, change.signal))
  }

  /** Closes what is open and leaves it on the device. Nothing opens any more. */
  end(): Promise<void> {
    this.ended = true
    this.latest.abort()
    return this.queue.add(() => this.close(false))
  }

  private async change(userKey: string | null, signal: AbortSignal): Promise<void> {
    if (signal.aborted) return
    const { open } = this
    if (open && open.userKey === userKey) return log.debug('auth change (no-op same uid)', userKey)
    const isUserSwitch = !!open && userKey !== null
    const shouldClear = isUserSwitch || !!open?.rootModel.clearOnClose
    log.debug(`auth change userKey=${userKey} isUserSwitch=${isUserSwitch} shouldClear=${shouldClear}`)
    this.publish(TRANSITIONING)
    await this.close(shouldClear)
    // its lines hold names and addresses, and would go out with the next user's report
    if (shouldClear || (userKey && this.lastUserKey && userKey !== this.lastUserKey)) clearDiagnosticLog()
    this.lastUserKey = userKey ?? this.lastUserKey
    if (signal.aborted) return
    if (userKey === null) return this.publish(CLOSED)

    const { auth, database, messaging, sqlite } = this.services
    let rootModel: RootModel
    try {
      const { RootModel } = await loadRootModel()
      rootModel = await RootModel.open(auth, database, messaging, sqlite)
    } catch (error) {
      log.error('Failed to open RootModel', error)
      if (!signal.aborted) this.publish({ status: 'closed', error })
      return
    }
    if (signal.aborted) return closeQuietly(rootModel, false)
    this.open = { rootModel, userKey }
    setCurrentRootModel(rootModel)
    this.publish({ status: 'open', rootModel })
  }

  private async close(clear: boolean): Promise<void> {
    const rootModel = this.open?.rootModel
    this.open = null
    // before it closes: whoever waits for the next user's data must not get the former user's
    setCurrentRootModel(null)
    if (rootModel) await closeQuietly(rootModel, clear)
  }
}

async function closeQuietly(rootModel: RootModel, clear: boolean): Promise<void> {
  try {
    await rootModel.close(clear)
  } catch (error) {
    log.warn('Error while closing RootModel', error)
  }
}
