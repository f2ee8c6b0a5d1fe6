import { EventEmitter } from '~/util/emitter'
import type { PushObstacle } from '../notifications'
import { toPushObstacle } from '../shared/pushObstacle'
import { askInSheet } from './page'

const events = new EventEmitter<{ change: [] }>()
/** False once the browser has failed to, as some do in a private window or without their maker's services. */
let canSubscribe = true

const current = () => ('Notification' in globalThis ? Notification.permission : undefined)

/** The browser's permission, read anew each time: the person may withdraw it without the app hearing of it. */
export const notificationPermission = {
  setCanSubscribe(can: boolean) {
    if (can === canSubscribe) return
    canSubscribe = can
    events.emit('change')
  },
  onObstacleChange: (handler: () => void) => events.on('change', handler),
  /** Browsers show the question only within a press. */
  async ask() {
    if (current() === 'default') await Notification.requestPermission()
  },
  read(): { isGranted: boolean; obstacle?: PushObstacle } {
    // asked for once, since the page waits each time for another process to answer
    const permission = current()
    const obstacle = toPushObstacle({
      isSecure: isSecureContext,
      // only these have the property; an iPad calls itself a Mac
      isAppleTab: 'standalone' in navigator && navigator.standalone === false && navigator.maxTouchPoints > 0,
      hasPush: 'PushManager' in globalThis && canSubscribe,
      permission,
    })
    return { isGranted: permission === 'granted', obstacle }
  },
}

/** In place of the browser's settings, which no page can open. A question that was only closed needs none: it comes again. */
export async function explainNotificationSettings(): Promise<void> {
  const { isGranted, obstacle } = notificationPermission.read()
  const text = obstacle?.advice ?? (isGranted && HOW_TO_STOP)
  if (text) await askInSheet({ title: 'Notifications', text, buttons: ['OK'] })
}

const HOW_TO_STOP = 'To stop reminders, turn off notifications for Kuvi in the settings of your phone or browser.'
