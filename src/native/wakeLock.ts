import { named } from '~/client/log'
import { platform } from '~/platform'
import { EventEmitter } from '~/util/emitter'

const log = named('native/wakeLock')

/** Keeps the screen on. Asking gives the last known answer at once; "wakeLock" tells when the phone says otherwise. */
class WakeLock extends EventEmitter<{ wakeLock: [boolean] }> {
  private _held = platform.kuvi.initialWakeLock

  constructor() {
    super()
    void this._refresh('initialWakeLock')
    platform.host.onAppState((state) => {
      if (state === 'active') this.getWakeLock()
    })
  }

  getWakeLock(): boolean {
    void this._refresh('getWakeLock')
    return this._held
  }

  setWakeLock(on: unknown): void {
    this._held = Boolean(on)
    log.debug(`setWakeLock ${this._held}`)
    platform.kuvi.setWakeLock(this._held).catch((error) => log.warn('setWakeLock', error))
    this.emit('wakeLock', this._held)
  }

  private async _refresh(reason: string) {
    try {
      this._held = await platform.kuvi.getWakeLock()
      log.debug(`${reason} ${this._held}`)
      this.emit('wakeLock', this._held)
    } catch (error) {
      log.warn(reason, error)
    }
  }
}

export const wakeLock = new WakeLock()
