import { NavigationContainer } from '@react-navigation/native'
import { useEffect, useState } from 'react'
import { named } from '~/client/log'
import { handleNavigationStateChange as reportScreen } from '~/client/tag'
import { ReadFailure } from '~/component/model'
import { handleNavigationStateChange as persist } from '~/navigation/persistNavState'
import { backHandler } from '~/platform/ui'
import { Screen } from '~/ui/Screen'
import { AppRoutes } from './AppRoutes'
import { AuthRouter } from './AuthRouter'
import { kindOfTabs, useActiveProfile } from './activeProfile'
import { mainState, navigationRef, onScreens } from './container'
import { LazyScreen } from './LazyScreen'
import { Root } from './Root'
import type { NavigatorProps } from './registry'
import { SplashScreen } from './SplashScreen'
import type { Session } from './session'
import { useFirstScreens } from './useFirstScreens'
import { useLinks } from './useLinks'
import { usePendingLink } from './usePendingLink'
import { useProfileTabs } from './useProfileTabs'
import { useRestoredState } from './useRestoredState'
import { VersionBlockScreen } from './VersionBlockScreen'

const log = named('router')

/** Which of its three faces the app shows: signing in, setting up, or the app itself. */
export function RouterOf({ session: given }: { session: Session }) {
  const session = { ...given, localKind: kindOfTabs(given.profiles, given.localKind) }
  const {
    isAuthKnown,
    isOnboarded,
    isOnboardingLoading,
    isReadingHome,
    isTransitioning,
    localKind,
    profiles,
    selectedKey,
    theme,
    userKey,
    versionBlock,
  } = session
  const [url, setUrl] = useLinks()
  const active = useActiveProfile(profiles, url, localKind, selectedKey)
  const shown = useActiveProfile(profiles, undefined, localKind, selectedKey)
  const restored = useRestoredState(userKey)
  const { remember } = restored
  const [mainKey, setMainKey] = useState<string>()
  const [isBlocked, setBlocked] = useState(false)
  const face = !userKey ? 'Auth' : isOnboarded ? 'Main' : 'Onboarding'
  const isLoading =
    !isAuthKnown ||
    (userKey !== null &&
      (isTransitioning || active.isLoading || isOnboardingLoading || isReadingHome || restored.isReading))
  const hasCode = useFirstScreens(isLoading ? undefined : face, userKey, active)

  // by the profile on display and not by the link's, which may be of a kind that the user doesn't have
  useProfileTabs(session, shown)
  usePendingLink(url, () => setUrl(undefined), session, active, mainKey)
  useEffect(
    () =>
      onScreens(() => {
        // only `usePendingLink` needs the key: without a link, setting it would draw everything again for nothing
        if (url) setMainKey(mainState()?.key)
        // whoever is in the middle of something may finish it: the block comes with the next step
        if (versionBlock) setBlocked(true)
      }),
    [url, versionBlock],
  )
  // not with every step: React keeps each of those calls until this draws again, which may take days
  useEffect(() => {
    if (!versionBlock) setBlocked(false)
  }, [versionBlock])
  useEffect(
    () =>
      backHandler.setNavigator(() => {
        const canGoBack = navigationRef.isReady() && navigationRef.canGoBack()
        if (canGoBack) navigationRef.goBack()
        return canGoBack
      }),
    [],
  )

  if (isLoading && session.failure)
    return (
      <Screen scroll={false} style={{ justifyContent: 'center' }}>
        <ReadFailure of={session.failure} />
      </Screen>
    )
  if (isLoading || !hasCode) return <SplashScreen />
  if (isBlocked) return <VersionBlockScreen versionBlock={versionBlock} />

  const onState = () => {
    const state = navigationRef.getRootState()
    if (!state) return
    log.debug('Nav state changed:', toText(state))
    remember(state)
    persist(state)
    reportScreen(state)
  }
  return (
    <NavigationContainer
      documentTitle={{ enabled: false }}
      initialState={restored.state.current as Parameters<typeof NavigationContainer>[0]['initialState']}
      onReady={() => reportScreen(navigationRef.getRootState())}
      onStateChange={onState}
      ref={navigationRef}
      theme={theme}
    >
      <Root.Navigator UNSTABLE_routeNamesChangeBehavior="lastUnhandled">
        <Root.Screen key={face} name={face}>
          {(props: NavigatorProps) =>
            face === 'Auth' ? (
              <AuthRouter />
            ) : face === 'Main' ? (
              <AppRoutes />
            ) : (
              <LazyScreen {...props} name="Onboarding" />
            )
          }
        </Root.Screen>
      </Root.Navigator>
    </NavigationContainer>
  )
}

/** Parameters may hold anything; a log line must not take the app down. */
function toText(state: object): string {
  try {
    return JSON.stringify(state, null, 2)
  } catch (error) {
    return String(error)
  }
}
