import { createStackNavigator } from '@react-navigation/stack'
import { useEffect } from 'react'
import type { AuthParams } from '~/navigation/params'
import { usePainted } from '~/platform/ui'
import { prepareRootModel } from '~/session/rootModel'
import { useUi } from '~/ui/uiConfig'
import { authNavigationOptions } from './authNavigationOptions'
import { LazyScreen, screenOptions } from './LazyScreen'
import { presentations } from './presentation'
import type { NavigatorProps } from './registry'
import { registry } from './registry'
import { useMotion } from './useMotion'

const Stack = createStackNavigator()
const names: readonly (keyof AuthParams)[] = [
  '/auth/onboard',
  '/auth/logIn',
  '/auth/register',
  '/auth/register/join',
  '/auth/registerLogIn',
  '/auth/resetPassword',
]

/** What somebody sees who isn't signed in. */
export function AuthRouter() {
  const motion = useMotion()
  useUi()
  const isPainted = usePainted()
  useEffect(() => {
    if (!isPainted) return
    for (const name of names) void registry.load(name)
    prepareRootModel()
  }, [isPainted])
  return (
    <Stack.Navigator initialRouteName="/auth/onboard">
      {names.map((name) => (
        <Stack.Screen
          key={name}
          name={name}
          options={(props: NavigatorProps) =>
            screenOptions(name, props, {
              ...presentations.push,
              ...motion,
              headerShown: true,
              ...authNavigationOptions(props),
            })
          }
        >
          {(props) => <LazyScreen {...props} name={name} />}
        </Stack.Screen>
      ))}
    </Stack.Navigator>
  )
}
