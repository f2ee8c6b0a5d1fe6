import type { ServiceNotification } from '../notifications'
import type { LocalNotifications, NotificationSurface } from '../shared/localNotifications'
import { notificationPermission } from './notificationPermission'
import { showBanner } from './page'
import type { NotificationNews } from './serviceWorker'

interface Options {
  device: string
  service: () => LocalNotifications
  /** False while the tray itself can be seen. */
  needsBanner: () => boolean
}

/** Notifications by the browser where it may show them, else as a banner over the app. */
export function systemNotifications({ device, service, needsBanner }: Options): NotificationSurface {
  const banners = new Map<string, () => void>()
  navigator.serviceWorker?.addEventListener('message', ({ data }: MessageEvent<NotificationNews>) => {
    if (data?.device !== device) return
    if (data.type === 'press') service().press(data.id)
    if (data.type === 'dismissed') service().dismiss(data.id)
  })
  navigator.serviceWorker?.startMessages()

  return {
    show(notification) {
      banners.get(notification.id)?.()
      raise(notification, device).then((raised) => {
        if (raised || !needsBanner()) return
        const { id, title, body } = notification
        const remove = showBanner({
          title,
          text: body,
          onPress: () => service().press(id),
          onDismiss: () => service().dismiss(id),
        })
        banners.set(id, remove)
      })
    },
    close(id) {
      banners.get(id)?.()
      banners.delete(id)
      lower(id)
    },
    badge: showBadge,
    permission: notificationPermission,
  }
}

const registration = async () => (navigator.serviceWorker ? navigator.serviceWorker.getRegistration() : undefined)

async function raise({ id, title, body }: ServiceNotification, device: string): Promise<boolean> {
  if (!notificationPermission.isGranted()) return false
  const worker = await registration()
  if (!worker?.active) return false
  try {
    await worker.showNotification(title, { body, tag: `${device}/${id}`, icon: '/icon-192.png', data: { id, device } })
    return true
  } catch (error) {
    console.warn('the browser did not show a notification', error)
    return false
  }
}

async function lower(id: string): Promise<void> {
  const worker = await registration()
  const shown = (await worker?.getNotifications()) ?? []
  for (const notification of shown) if ((notification.data as { id?: string } | null)?.id === id) notification.close()
}

let badge = 0
let titleWatch: MutationObserver | undefined

/** On the app's icon where it is installed, and in the title of its tab, which screens change as they please. */
function showBadge(count: number): void {
  badge = count
  if ('setAppBadge' in navigator)
    (count > 0 ? navigator.setAppBadge(count) : navigator.clearAppBadge()).catch(() => undefined)
  const writeTitle = () => {
    const title = `${badge > 0 ? `(${badge}) ` : ''}${document.title.replace(/^\(\d+\) /, '')}`
    if (title !== document.title) document.title = title
  }
  writeTitle()
  titleWatch ??= new MutationObserver(writeTitle)
  titleWatch.observe(document.head, { subtree: true, childList: true, characterData: true })
}
