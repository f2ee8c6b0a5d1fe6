import { useEffect } from 'react'
import { named } from '~/client/log'
import { type CheckoutConfiguration, useCheckoutSheet } from '~/platform/ui'

const log = named('dynamic/checkout')

export const shopifyCheckoutConfig: CheckoutConfiguration = { colorScheme: 'automatic' }

/** How an action, which is no component, reaches the sheet. */
export const presenter: { present?: (url: string) => void } = {}

/** Lends the checkout sheet to the pages' actions for as long as it is mounted. */
export function ShopifyCheckoutBridge() {
  const sheet = useCheckoutSheet()
  useEffect(() => {
    const stops = [
      sheet.on('error', (error) => log.error('Shopify checkout error', error)),
      sheet.on('close', () => log.info('Shopify checkout closed')),
    ]
    presenter.present = (url) => sheet.present(url)
    return () => {
      for (const stop of stops) stop()
      presenter.present = undefined
    }
  }, [sheet])
  return null
}
