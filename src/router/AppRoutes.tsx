import { useIsFocused } from '@react-navigation/native'
import { createStackNavigator, type StackNavigationOptions } from '@react-navigation/stack'
import { type ComponentType, type ReactNode, useContext, useEffect } from 'react'
import { defaultNavigationOptions } from '~/component'
import { ErrorCatch } from '~/component/ErrorCatch'
import { useRootModel } from '~/component/model'
import type { TabHost } from '~/navigation/params'
import { SheetFocus, useSafeAreaInsets } from '~/platform/ui'
import { plat, useUi } from '~/ui/uiConfig'
import { keepOneTabHost } from './hostRouter'
import { LazyScreen, screenOptions } from './LazyScreen'
import { PartsContext } from './parts'
import { presentations } from './presentation'
import type { NavigatorProps } from './registry'
import { registry } from './registry'
import { routes } from './routes'
import { MainTabRouter, NoProfilesRouter, PregnancyTabRouter } from './tabs'
import { useMotion } from './useMotion'

const Stack = createStackNavigator()
const hosts: readonly (readonly [TabHost, ComponentType])[] = [
  ['/main/tracker', MainTabRouter],
  ['/pregnancy', PregnancyTabRouter],
  ['/noProfiles', NoProfilesRouter],
]

/** Everything that a signed-in user can reach: tabs at the bottom, the other screens above them. */
export function AppRoutes() {
  const { PageStoreProvider } = useContext(PartsContext)
  const rootModel = useRootModel()
  const motion = useMotion()
  const headerHeight = useHeaderHeight()
  useUi()
  useEffect(() => registry.loadRest(), [])
  if (!rootModel) return null
  return (
    <PageStoreProvider rootModel={rootModel}>
      <Stack.Navigator initialRouteName="/main/tracker" UNSTABLE_router={keepOneTabHost}>
        {hosts.map(([name, Host]) => (
          <Stack.Screen component={Host} key={name} name={name} options={presentations.tabHost} />
        ))}
        {routes.map(([name, { initialParams, options, presentation }]) => (
          <Stack.Screen
            initialParams={initialParams}
            key={name}
            layout={presentation === 'sheet' ? sheetLayout : undefined}
            name={name}
            options={(props: NavigatorProps): StackNavigationOptions => {
              const standard = defaultNavigationOptions(props)
              const headerStyle = [standard.headerStyle, { height: headerHeight }]
              return {
                ...screenOptions(name, props, { ...standard, ...presentations[presentation], ...motion, headerStyle }),
                ...options,
              }
            }}
          >
            {(props) => (
              <ErrorCatch leave={props.navigation.goBack}>
                <LazyScreen {...props} isSheet={presentation === 'sheet'} name={name} />
              </ErrorCatch>
            )}
          </Stack.Screen>
        ))}
      </Stack.Navigator>
    </PageStoreProvider>
  )
}

const sheetLayout = ({ children }: { children: ReactNode }) => <SheetLayout>{children}</SheetLayout>
const SheetLayout = ({ children }: { children: ReactNode }) => (
  <SheetFocus isInFront={useIsFocused()}>{children}</SheetFocus>
)

/** As the phone's own apps have it, below the status bar. */
export const useHeaderHeight = (): number => useSafeAreaInsets().top + plat(44, 56)
