/*
 * Holds the last known wake lock state in one shared object, so that callers get an answer without
 * waiting while the phone is asked in the background. Setting changes the flag and tells listeners
 * before the phone has replied.
 */
import { named } from '~/client/log'
import { platform } from '~/platform'
import { EventEmitter } from '~/util/emitter'

const log = named('native/wakeLock')

/** Keeps the screen on. Asking gives the last known answer at once; "wakeLock" tells when the phone says otherwise. */
class WakeLock extends EventEmitter<{ wakeLock: [boolean] }> {
  private held = platform.kuvi.initialWakeLock

  constructor() {
    super()
    void this.refresh('initialWakeLock')
    platform.host.onAppState((state) => {
      if (state === 'active') this.getWakeLock()
    })
  }

  getWakeLock(): boolean {
    void this.refresh('getWakeLock')
    return this.held
  }

  setWakeLock(on: unknown): void {
    this.held = Boolean(on)
    log.debug(`setWakeLock ${this.held}`)
    platform.kuvi.setWakeLock(this.held).catch((error) => log.warn('setWakeLock', error))
    this.emit('wakeLock', this.held)
  }

  /**
   * Emits after every successful read, changed or not. A listener should use the value it is
   * handed: calling `getWakeLock` there would start another read and another event.
   */
  private async refresh(reason: string) {
    try {
      this.held = await platform.kuvi.getWakeLock()
      log.debug(`${reason} ${this.held}`)
      this.emit('wakeLock', this.held)
    } catch (error) {
      log.warn(reason, error)
    }
  }
}

export const wakeLock = new WakeLock()
