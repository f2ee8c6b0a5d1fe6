import type { BrowserContext } from 'playwright-core'
import type { WebPushSubscription } from '../src/commons/reminder/schedule'

/** Makes the browser subscribe at the tests' push service. Its own would call its maker's, and works in no private window. */
export async function subscribeAt(context: BrowserContext, given: WebPushSubscription): Promise<void> {
  await context.addInitScript((json) => {
    if (!('PushManager' in globalThis)) return
    const subscription = {
      toJSON: () => json,
      unsubscribe: async () => localStorage.removeItem('test.pushKey'),
    }
    Object.assign(PushManager.prototype, {
      async subscribe({ applicationServerKey }: PushSubscriptionOptionsInit) {
        localStorage.setItem('test.pushKey', String(applicationServerKey))
        return subscription
      },
      getSubscription: async () => (localStorage.getItem('test.pushKey') ? subscription : null),
    })
  }, given)
}
