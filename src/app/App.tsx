/*
 * Builds the tree of providers around the router and starts the attribution calls once it is
 * mounted. The nesting is an order of dependence: a provider can use the context of those outside
 * it, not of those inside.
 */
import { useEffect } from 'react'
import { ErrorCatch } from '~/component/ErrorCatch'
import { ShopifyCheckoutBridge, shopifyCheckoutConfig } from '~/dynamic/checkout/ShopifyCheckoutBridge'
import { initKochava, setFacebookAdvertiserTrackingEnabled } from '~/native/attribution'
import { CheckoutProvider, SafeAreaProvider, UiHost, View } from '~/platform/ui'
import { VersionBlockProvider } from '~/router/versionBlock'
import { AuthProvider } from '~/session/auth'
import { BadgeProvider, HistoryShareProvider, ThemeProvider } from '~/session/provider'
import { RootModelProvider } from '~/session/rootModel'
import { UiProvider, uiStyle } from '~/ui/uiConfig'
import { Router } from './Router'
import { RouterLifecycle } from './RouterLifecycle'

/** Everything that lives as long as the app, each part seeing the ones around it. */
export function App() {
  // The empty dependency list keeps these calls to the mount of the app; later drawings don't
  // repeat them. React runs the effects of children first, so those of the parts mounted below
  // have already run by then.
  useEffect(() => {
    initKochava()
    setFacebookAdvertiserTrackingEnabled()
  }, [])

  // RouterLifecycle reads the auth state and the root model, so it must stay inside both
  // providers. `UiHost` stands outside ErrorCatch and the session providers and can't use their
  // contexts; as the later sibling it is drawn over the screens where they overlap.
  return (
    <UiProvider>
      <View style={uiStyle.absoluteFill}>
        <SafeAreaProvider>
          <ErrorCatch>
            <AuthProvider>
              <RootModelProvider>
                <ThemeProvider>
                  <HistoryShareProvider>
                    <BadgeProvider>
                      <CheckoutProvider configuration={shopifyCheckoutConfig}>
                        <ShopifyCheckoutBridge />
                        <VersionBlockProvider>
                          <Router />
                          <RouterLifecycle />
                        </VersionBlockProvider>
                      </CheckoutProvider>
                    </BadgeProvider>
                  </HistoryShareProvider>
                </ThemeProvider>
              </RootModelProvider>
            </AuthProvider>
          </ErrorCatch>
        </SafeAreaProvider>
        <UiHost />
      </View>
    </UiProvider>
  )
}
