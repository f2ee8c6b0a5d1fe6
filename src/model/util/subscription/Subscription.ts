/*
 * Opens a line by checking the listener, building a `SubscriptionImpl` and opening it. The caller
 * gets that object, typed as `Subscription`. If opening fails, the half-open line is closed and
 * the error is thrown on.
 */
import { named } from '~/client/log'
import type { Database } from '~/platform'
import { assert } from '~/util/assert'
import { SubscriptionImpl } from './SubscriptionImpl'
import { SubscriptionListener } from './SubscriptionListener'

export { isPermissionDenied } from './SubscriptionImpl'

const log = named('model/util/subscription')

/** The live line from the back end to one store. Nothing is attached before the device is first connected. */
export class Subscription {
  static readonly Listener = SubscriptionListener

  static open(database: Database, path: string, userKey: string, listener: SubscriptionListener): Subscription {
    assert(listener instanceof SubscriptionListener, 'Subscription.Listener expected')
    const subscription = new SubscriptionImpl(database, path, userKey, listener)
    try {
      subscription.open()
    } catch (error) {
      log.error(`error open ${path}`, error)
      // Has its own catch so that a failing close is only logged and the caller still gets the
      // error from opening.
      try {
        subscription.close()
      } catch (closeError) {
        log.warn(`error open ${path} (post-error close)`, closeError)
      }
      throw error
    }
    return subscription
  }

  /**
   * Empty here, as `open` hands out a `SubscriptionImpl` and not a plain instance of this class.
   */
  close(): void {}
  disconnectReconnect(): void {}
}
