/** The shop, the watch and the widgets' avatars are still to come: these hold their places and do nothing. */
import type { ReactNode } from 'react'

const Nothing = () => null

export const CheckoutProvider = ({ children }: { configuration: object; children: ReactNode }) => children
export const shopifyCheckoutConfig = {}
export const ShopifyCheckoutBridge = Nothing
export const WatchSync = (_: { firstAuth: boolean }) => null
export const WatchMetric = Nothing
export const useAvatarAppGroupSync = () => {}
