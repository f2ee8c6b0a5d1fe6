/** The app-wide parts, gathered from the rooms that own them. */
import type { ReactNode } from 'react'
import { View } from '~/platform/ui'
import { useUi } from '~/ui/uiConfig'

export { recordAppOpen } from '~/model/engagement/rateApp'
export { AuthProvider, useAuth } from '~/onboard/auth'
export { BadgeProvider, HistoryShareProvider, ThemeProvider } from '~/onboard/provider'
export { RootModelProvider } from '~/onboard/rootModel'
export { background } from '~/reminder/background'

const PassThrough = ({ children }: { children?: ReactNode }) => children
const Nothing = () => null

export const CheckoutProvider = ({ children }: { configuration: object; children: ReactNode }) => children
export const shopifyCheckoutConfig = {}
export const ShopifyCheckoutBridge = Nothing
export const VersionBlockProvider = PassThrough
export const WatchSync = (_: { firstAuth: boolean }) => null
export const WatchMetric = Nothing
export const useAvatarAppGroupSync = () => {}
export function Router() {
  const { color } = useUi()
  return <View style={{ flex: 1, backgroundColor: color.warmNeutral }} />
}
