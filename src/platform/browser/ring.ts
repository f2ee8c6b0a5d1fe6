/** What page and service worker share of notifications. Both may get to the same alert, in either order; only the first rings. */
import { DAY, SECOND } from '~/util/date'
import { browserStore } from '../firebase/store'
import type { ServiceNotification } from '../notifications'

/** What a notification of the browser carries. */
export interface NotificationData {
  /** The phone it belongs to; several may run in one browser. */
  device: string
  notification: ServiceNotification
}

export interface NotificationManner {
  renotify?: boolean
  silent?: boolean
}

const NAME = 'kuvi-notifications'
const KEPT_MS = 90 * DAY
/** A page may be frozen in the middle of its turn. */
const LONGEST_WAIT_MS = 10 * SECOND
const store = browserStore(NAME)

export const tagOf = (device: string, id: string): string => `${device}/${id}`

/**
 * For all that shows notifications or asks which ones stand. Otherwise the worker would take one that the page is about to show
 * for one that was wiped, and Chromium forgets a notification that is asked for while it is being shown.
 */
export async function inTurn(work: () => Promise<void>): Promise<void> {
  let working: Promise<void> | undefined
  try {
    await navigator.locks?.request(NAME, { signal: AbortSignal.timeout(LONGEST_WAIT_MS) }, () => (working = work()))
  } catch (error) {
    if (!working) console.warn('a notification goes ahead of its turn', error)
  }
  return working ?? work()
}

/** Without `renotify`, today's reminder would silently replace yesterday's that still stands there. */
export function showNotification(
  registration: ServiceWorkerRegistration,
  data: NotificationData,
  manner: NotificationManner = {},
): Promise<void> {
  const { id, title, body } = data.notification
  return registration.showNotification(title, {
    body,
    tag: tagOf(data.device, id),
    icon: '/icon-192.png',
    data,
    ...manner,
  })
}

/** True for the first who asks for that alert in their turn. A device that can't remember rather rings twice than never. */
export async function isFirstToRing(data: NotificationData, dueMs: number): Promise<boolean> {
  const key = `rung/${tagOf(data.device, data.notification.id)}`
  try {
    const rung = new Map(await store.entries('rung/'))
    const lastMs = Number(rung.get(key))
    // a later one counts too, unless the clock was wrong when it rang
    if (dueMs === lastMs || (dueMs < lastMs && lastMs <= Date.now())) return false
    const old = [...rung].filter(([, ms]) => Number(ms) < dueMs - KEPT_MS).map(([each]) => [each, null] as const)
    await store.write(new Map<string, string | null>([...old, [key, String(dueMs)]]))
    return true
  } catch (error) {
    console.warn('which notifications have rung can’t be kept', error)
    return true
  }
}

/** For the page that a press opens: it has never heard of a notification that was pushed. */
export const keepPressed = ({ device, notification }: NotificationData): Promise<void> =>
  store.write(new Map([[`pressed/${device}/`, JSON.stringify(notification)]]))

export async function takePressed(device: string, id: string | null): Promise<ServiceNotification | null> {
  const [entry] = id === null ? [] : await store.entries(`pressed/${device}/`)
  if (!entry) return null
  await store.write(new Map([[entry[0], null]]))
  const notification = JSON.parse(entry[1]) as ServiceNotification
  return notification.id === id ? notification : null
}
