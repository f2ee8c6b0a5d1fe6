/*
 * Joins two signals, the app's state and the database's own connection flag, into one yes or no.
 * Both handlers go through `update`, which stores what is new and tells the listener only when the
 * joint answer changes. Both signals start as null, so the answer is no until each has reported.
 */
import { named } from '~/client/log'
import type { Database, DataSnapshot } from '~/platform'
import { EventEmitter } from '~/util/emitter'
import type * as appStateModule from '../appState'
import type { AppState } from '../appState'

const log = named('model/util/subscription')

export type AppStateSource = Pick<typeof appStateModule, 'on' | 'off'>

/** Says when the device starts and stops being connected: the app in front and the database reached. */
export class ConnectionModel {
  private readonly emitter = new EventEmitter<{ connect: [boolean] }>()
  private readonly appStateSource: AppStateSource
  private readonly database: Database
  private readonly listener: (connected: boolean) => void
  private appState: AppState | null = null
  private connected: boolean | null = null

  constructor(appState: AppStateSource, database: Database, listener: (connected: boolean) => void) {
    this.appStateSource = appState
    this.database = database
    this.listener = listener
  }

  open(): this {
    try {
      // Attached before the two sources, so that a state reported during their registration isn't
      // missed.
      this.emitter.on('connect', this.listener)
      this.appStateSource.on('change', this.handleAppState)
      this.database.ref('.info/connected').on('value', this.handleConnected, (error) => log.debug('con cancel', error))
    } catch (error) {
      // Takes back whatever was attached before the failure, since the caller gets no instance to
      // close.
      this.close()
      throw error
    }
    return this
  }

  close(): void {
    this.emitter.off('connect', this.listener)
    this.database.ref('.info/connected').off('value', this.handleConnected)
    this.appStateSource.off('change', this.handleAppState)
  }

  isConnected(): boolean {
    return this.appState === 'foreground' && this.connected === true
  }

  /**
   * A field left out keeps its stored value. In the foreground, connected going from null to true
   * emits true; moving to the background emits false; losing the database after that emits
   * nothing.
   */
  private update({
    appState = this.appState,
    connected = this.connected,
  }: {
    appState?: AppState | null
    connected?: boolean | null
  }): void {
    // Has to be read before the fields change, or there would be nothing to compare with.
    const before = this.isConnected()
    this.appState = appState
    this.connected = connected
    const after = this.isConnected()
    if (after !== before) this.emitter.emit('connect', after)
  }

  /**
   * Arrow fields keep `this` and stay the same function, which `off` needs to find them.
   */
  private readonly handleAppState = (appState: AppState): void => this.update({ appState })
  private readonly handleConnected = (snapshot: DataSnapshot): void =>
    this.update({ connected: snapshot.val() === true })
}
