import type { ParamListBase } from '@react-navigation/native'
import { createStackNavigator, type StackNavigationProp } from '@react-navigation/stack'
import { useEffect, useRef } from 'react'
import { named } from '~/client/log'
import { useUserSelf } from '~/component/model'
import { authNavigationOptions } from '~/router/authNavigationOptions'
import { LazyScreen, screenOptions } from '~/router/LazyScreen'
import { presentations } from '~/router/presentation'
import type { NavigatorProps } from '~/router/registry'
import { registry } from '~/router/registry'
import { useMotion } from '~/router/useMotion'
import { useUi } from '~/ui/uiConfig'
import type { OnboardingRoute } from './getTargetRoute'
import { PostAuthRouterContext } from './PostAuthRouterContext'
import { useOnboardingProvider } from './useOnboardingProvider'
import { useOnboardingTarget } from './useOnboardingTarget'

const log = named('onboard/postAuth/OnboardingRouter')
const Stack = createStackNavigator()

const names: readonly OnboardingRoute[] = [
  '/postAuth/family/create',
  '/postAuth/family/invite',
  '/postAuth/family/invitePrompt',
  '/postAuth/family/join',
  '/postAuth/family/notification',
  '/postAuth/family/self/create',
  '/postAuth/family/self/pregnancyPrompt',
  '/postAuth/family/self/pregnancyConfirm',
  '/postAuth/family/self/track',
  '/postAuth/family/setupComplete',
  '/postAuth/family/track',
]

/** Asks a new user what the app needs to know: always the one screen that the answers so far lead to. */
export function OnboardingRouter() {
  const { target } = useOnboardingTarget()
  const provider = useOnboardingProvider()
  const { isCreatingFamily } = provider
  const motion = useMotion()
  const first = useRef<OnboardingRoute>(null)
  const navigation = useRef<StackNavigationProp<ParamListBase>>(null)
  first.current ??= target
  useUi()
  // read ahead: the last screen greets by name
  useUserSelf()
  log.debug('render target', target)

  useEffect(() => {
    for (const name of names) void registry.load(name)
  }, [])
  // also after an answer that leaves the target as it was: a screen that was still at work may have refused to go
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useEffect(() => {
    const stack = navigation.current
    if (!target || !stack || isCreatingFamily) return
    const { index, routes } = stack.getState()
    const from = routes[index]?.name
    if (from === target) return
    log.debug('reset to target', { from, to: target })
    stack.reset({ index: 0, routes: [{ name: target }] })
  }, [target, isCreatingFamily, provider])

  if (!first.current) return null
  return (
    <PostAuthRouterContext value={provider}>
      <Stack.Navigator
        initialRouteName={first.current}
        screenListeners={(props) => {
          navigation.current = props.navigation
          return {}
        }}
      >
        {names.map((name) => (
          <Stack.Screen
            key={name}
            name={name}
            options={(props: NavigatorProps) =>
              screenOptions(name, props, {
                ...presentations.push,
                ...motion,
                ...authNavigationOptions(props),
                gestureEnabled: false,
                // the screens bring their own way out
                headerLeft: () => null,
                headerShown: name !== '/postAuth/family/setupComplete',
              })
            }
          >
            {(props) => <LazyScreen {...props} name={name} />}
          </Stack.Screen>
        ))}
      </Stack.Navigator>
    </PostAuthRouterContext>
  )
}
