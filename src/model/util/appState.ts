/** Whether the app is in front, for everything that must rest while it isn't. */
import { platform, type RawAppState } from '~/platform'
import { EventEmitter } from '~/util/emitter'

export type AppState = 'foreground' | 'background'
type Listener = (state: AppState, raw: RawAppState) => void

/** A phone call or the app switcher makes the app "inactive"; it still counts as in front. */
export const translateAppState = (raw: RawAppState): AppState => (raw === 'background' ? 'background' : 'foreground')

export class AppStateEventEmitter extends EventEmitter<{ change: [AppState, RawAppState] }> {
  private previous: RawAppState | undefined
  private stop: (() => void) | undefined

  protected override firstListenerAdded(): void {
    this.previous = platform.host.appState()
    this.stop = platform.host.onAppState((raw) => {
      const changed = raw !== this.previous
      this.previous = raw
      if (changed) this.emit('change', translateAppState(raw), raw)
    })
  }

  protected override lastListenerRemoved(): void {
    this.stop?.()
  }
}

const emitter = new AppStateEventEmitter()

export const getAppState = (): AppState => translateAppState(platform.host.appState())

/** Also calls the listener at once with the current state. */
export function on(event: 'change', listener: Listener): void {
  emitter.on(event, listener)
  listener(getAppState(), platform.host.appState())
}

export function off(event: 'change', listener: Listener): void {
  emitter.off(event, listener)
}
