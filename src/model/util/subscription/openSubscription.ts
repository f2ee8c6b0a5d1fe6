import { named } from '~/client/log'
import type { Database } from '~/platform'
import { SubscriptionImpl } from './SubscriptionImpl'
import type { SubscriptionListener } from './SubscriptionListener'

const log = named('model/util/subscription')

/** The live line from the back end to one store. Nothing is attached before the device is first connected. */
export function openSubscription(
  database: Database,
  path: string,
  userKey: string,
  listener: SubscriptionListener,
): SubscriptionImpl {
  const subscription = new SubscriptionImpl(database, path, userKey, listener)
  try {
    subscription.open()
  } catch (error) {
    log.error(`error open ${path}`, error)
    try {
      subscription.close()
    } catch (closeError) {
      log.warn(`error open ${path} (post-error close)`, closeError)
    }
    throw error
  }
  return subscription
}
