/*
 * Makes the cart at the storefront, then opens its address in the checkout sheet, and logs a
 * failure of either step.
 */
import { named } from '~/client/log'
import type { Fields } from '../document/types'
import { createCheckoutUrl, type StorefrontConfig } from './createCheckoutUrl'
import { presenter } from './ShopifyCheckoutBridge'

const log = named('dynamic/checkout')

/** Never rejects. */
export async function presentCheckout(config: StorefrontConfig, cart: Fields): Promise<void> {
  // Read before the cart is made, so that without a sheet the storefront isn't asked at all.
  const { present } = presenter
  if (!present) return log.warn('Shopify checkout presenter not ready; ignoring')
  try {
    present(await createCheckoutUrl(config, cart))
  } catch (error) {
    log.error('Failed to start Shopify checkout', error)
  }
}
