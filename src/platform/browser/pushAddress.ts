import type { PushAddress } from '../shared/ScheduleHandOver'
import { notificationPermission } from './notificationPermission'

/** The browser's subscription at its maker's push service. */
export const browserPushAddress: PushAddress = {
  async subscribe(publicKey) {
    if (!notificationPermission.read().isGranted || !('PushManager' in globalThis) || !navigator.serviceWorker)
      return undefined
    const registration = await navigator.serviceWorker.getRegistration()
    if (!registration?.active) throw new Error('the service worker is not there yet')
    const { endpoint = '', keys } = (await subscribe(registration.pushManager, await publicKey())).toJSON()
    return { endpoint, keys: { p256dh: keys?.p256dh ?? '', auth: keys?.auth ?? '' } }
  },
  async unsubscribe() {
    const registration = await navigator.serviceWorker?.getRegistration()
    await (await registration?.pushManager?.getSubscription())?.unsubscribe()
  },
}

/** Gives the subscription that exists, unless that was made for another key, as after the server has lost its data. */
async function subscribe(manager: PushManager, applicationServerKey: string): Promise<PushSubscription> {
  const ask = () => manager.subscribe({ userVisibleOnly: true, applicationServerKey })
  try {
    const subscription = await ask().catch(async (error: unknown) => {
      if (!(error instanceof DOMException && error.name === 'InvalidStateError')) throw error
      await (await manager.getSubscription())?.unsubscribe()
      return ask()
    })
    notificationPermission.setCanSubscribe(true)
    return subscription
  } catch (error) {
    // not for want of a network, since the key has just come
    notificationPermission.setCanSubscribe(false)
    throw error
  }
}
