import { named } from '~/client/log'
import type { Database, DataSnapshot } from '~/platform'
import { EventEmitter } from '~/util/emitter'
import type * as appStateModule from '../appState'
import type { AppState } from '../appState'

const log = named('model/util/subscription')

export type AppStateSource = Pick<typeof appStateModule, 'on' | 'off'>

/** Says when the device starts and stops being connected: the app in front and the database reached. */
export class ConnectionModel {
  private readonly _emitter = new EventEmitter<{ connect: [boolean] }>()
  private readonly _appStateSource: AppStateSource
  private readonly _database: Database
  private readonly _listener: (connected: boolean) => void
  private _appState: AppState | null = null
  private _connected: boolean | null = null

  constructor(appState: AppStateSource, database: Database, listener: (connected: boolean) => void) {
    this._appStateSource = appState
    this._database = database
    this._listener = listener
  }

  open(): this {
    try {
      this._emitter.on('connect', this._listener)
      this._appStateSource.on('change', this._handleAppState)
      this._database.ref('.info/connected').on('value', this._handleConnected, (error) => log.debug('con cancel', error))
    } catch (error) {
      this.close()
      throw error
    }
    return this
  }

  close(): void {
    this._emitter.off('connect', this._listener)
    this._database.ref('.info/connected').off('value', this._handleConnected)
    this._appStateSource.off('change', this._handleAppState)
  }

  isConnected(): boolean {
    return this._appState === 'foreground' && this._connected === true
  }

  private _update({ appState = this._appState, connected = this._connected }: { appState?: AppState | null; connected?: boolean | null }): void {
    const before = this.isConnected()
    this._appState = appState
    this._connected = connected
    const after = this.isConnected()
    if (after !== before) this._emitter.emit('connect', after)
  }

  private readonly _handleAppState = (appState: AppState): void => this._update({ appState })
  private readonly _handleConnected = (snapshot: DataSnapshot): void => this._update({ connected: snapshot.val() === true })
}
