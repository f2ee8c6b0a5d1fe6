/** The app-wide parts, gathered from the rooms that own them. */
import type { ReactNode } from 'react'

export { recordAppOpen } from '~/model/engagement/rateApp'
export { background } from '~/reminder/background'
export { VersionBlockProvider } from '~/router/versionBlock'
export { AuthProvider, useAuth } from '~/session/auth'
export { BadgeProvider, HistoryShareProvider, ThemeProvider } from '~/session/provider'
export { RootModelProvider } from '~/session/rootModel'
export { Router } from './Router'

// the shop, the watch and the widgets' avatars are still to come: these hold their places and do nothing
const Nothing = () => null

export const CheckoutProvider = ({ children }: { configuration: object; children: ReactNode }) => children
export const shopifyCheckoutConfig = {}
export const ShopifyCheckoutBridge = Nothing
export const WatchSync = (_: { firstAuth: boolean }) => null
export const WatchMetric = Nothing
export const useAvatarAppGroupSync = () => {}
