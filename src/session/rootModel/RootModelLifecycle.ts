import { clearDiagnosticLog } from '~/client/diagnosticLog'
import { named } from '~/client/log'
import type { RootModel, SqliteOpener } from '~/model/rootModel/RootModel'
import { type Auth, type Database, type Messaging, platform } from '~/platform'
import { createAsyncQueue, retryBackoff } from '~/util/async'
import { normEmail } from '~/util/text'
import { setCurrentRootModel } from './currentRootModel'
import { type DataOwner, readDataOwner, setDataOwner } from './dataOwner'

export interface RootModelServices {
  readonly auth: Auth
  readonly database: Database
  readonly messaging: Messaging
  readonly sqlite: SqliteOpener
  /** Asks somebody with a new account whether the entries of their former one may go, which the server no longer has. */
  mayErase(): Promise<boolean>
}

export type RootModelState =
  /** With an error, somebody is signed in and their data can't be opened. */
  | { readonly status: 'closed'; readonly error?: unknown }
  | { readonly status: 'transitioning' }
  | { readonly status: 'open'; readonly rootModel: RootModel }

export const CLOSED: RootModelState = Object.freeze({ status: 'closed' })
const TRANSITIONING: RootModelState = Object.freeze({ status: 'transitioning' })

/** The data layer, which nobody needs who isn't signed in. A weak line may lose a file of it, and there is no going on without. */
const loadRootModel = () => retryBackoff(() => import('~/model/rootModel/RootModel'), { retries: 3 })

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
    const shouldClear = !!open?.rootModel.clearOnClose
    log.debug(`auth change userKey=${userKey} shouldClear=${shouldClear}`)
    this.publish(TRANSITIONING)
    await this.close(shouldClear)
    // its lines hold names and addresses, and would go out with the next user's report
    if (shouldClear) clearDiagnosticLog()

    const { auth, database, messaging, sqlite } = this.services
    let rootModel: RootModel
    try {
      const isCleared = await this.clearLeftBehind(userKey)
      if (signal.aborted) return
      if (userKey === null || !isCleared) {
        this.publish(CLOSED)
        return
      }
      const [{ RootModel }] = await Promise.all([loadRootModel(), setDataOwner({ userKey, email: emailOf(auth) })])
      rootModel = await RootModel.open(auth, database, messaging, sqlite)
    } catch (error) {
      log.error('Failed to open RootModel', error)
      if (!signal.aborted) this.publish(userKey === null ? CLOSED : { status: 'closed', error })
      return
    }
    if (signal.aborted) {
      await closeQuietly(rootModel, false)
      return
    }
    this.open = { rootModel, userKey }
    setCurrentRootModel(rootModel)
    this.publish({ status: 'open', rootModel })
    // not before a former user's reminders are gone
    await platform.notifications.setMuted(false).catch((error) => log.error('setMuted', error))
  }

  private async close(clear: boolean): Promise<void> {
    const { open } = this
    this.open = null
    // before it closes: whoever waits for the next user's data must not get the former user's
    setCurrentRootModel(null)
    if (!open) return
    const note = (owner: DataOwner | null) =>
      clear && setDataOwner(owner).catch((error) => log.error('setDataOwner', error))
    await note({ userKey: open.userKey, clearing: 'all' })
    if (await closeQuietly(open.rootModel, clear)) await note(null)
  }

  /**
   * A session that ends by itself leaves its data, since most users come back. They go before another user's open; that, and a
   * log-out, is also brought to its end when the app was ended in the middle. False when somebody keeps what only this device has.
   */
  private async clearLeftBehind(userKey: string | null): Promise<boolean> {
    const owner = await readDataOwner()
    const isReplaced = owner !== null && userKey !== null && userKey !== owner.userKey
    const clearing = owner?.clearing ?? (isReplaced ? 'sent' : undefined)
    if (!owner || !clearing) return true
    const { auth } = this.services
    // an address has one account: the former one is gone, perhaps with a server that went back to a copy from before it
    const isSamePerson = isReplaced && !owner.clearing && owner.email !== undefined && owner.email === emailOf(auth)
    if (isSamePerson && !(await this.services.mayErase())) {
      await auth.signOut()
      return false
    }
    clearDiagnosticLog()
    await setDataOwner({ ...owner, clearing })
    const { clearLeftBehind } = await loadRootModel()
    await clearLeftBehind(owner.userKey, this.services, { keepsUnsent: clearing === 'sent' })
    await setDataOwner(null)
    return true
  }
}

const emailOf = (auth: Auth) => (auth.currentUser?.email ? normEmail(auth.currentUser.email) : undefined)

/** False when something may have stayed open, or on the device. */
async function closeQuietly(rootModel: RootModel, clear: boolean): Promise<boolean> {
  try {
    await rootModel.close(clear)
    return true
  } catch (error) {
    log.warn('Error while closing RootModel', error)
    return false
  }
}
