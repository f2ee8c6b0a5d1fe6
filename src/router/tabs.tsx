/** The three rows of tabs at the bottom of the app: for a baby or the user, for a pregnancy, and for nobody yet. */
import { createBottomTabNavigator } from '@react-navigation/bottom-tabs'
import { createContext, memo, type ReactNode, Suspense, useContext } from 'react'
import { ErrorCatch } from '~/component/ErrorCatch'
import { ActivityScreenType, ActivityScreenTypeContext } from '~/component/model'
import type { TabHost } from '~/navigation/params'
import { Box, usePainted } from '~/platform/ui'
import { LazyScreen } from './LazyScreen'
import { PartsContext } from './parts'
import { type Tab, TabBar } from './TabBar'

export const tabs: Record<TabHost, readonly [Tab, ...Tab[]]> = {
  '/main/tracker': [
    {
      route: '/activity',
      label: 'Activity',
      icon: 'tabicon_activity',
      testID: '#tabActivity',
      click: 'tab_activity',
      badgeKey: '/activity',
    },
    { route: '/history', label: 'History', icon: 'tabicon_history', testID: '#tabHistory', click: 'tab_history' },
    { route: '/trend', label: 'Trends', icon: 'tabicon_trend', testID: '#tabTrends', click: 'tab_trend' },
    {
      route: '/account',
      label: 'Account',
      icon: 'tabicon_account',
      testID: '#tabAccount',
      click: 'tab_account',
      badgeKey: '/account',
    },
  ],
  '/pregnancy': [
    {
      route: '/pregnancy/activity',
      label: 'Activity',
      icon: 'tabicon_activity',
      testID: '#tabPregnancyActivity',
      click: 'tab_pregnancy_activity',
    },
    {
      route: '/pregnancy/appointment',
      label: 'Appointments',
      icon: 'tabicon_history',
      testID: '#tabPregnancyAppt',
      click: 'tab_pregnancy_appointment',
    },
    {
      route: '/pregnancy/account',
      label: 'Account',
      icon: 'tabicon_account',
      testID: '#tabPregnancyAccount',
      click: 'tab_account',
    },
  ],
  '/noProfiles': [
    {
      route: '/noProfiles/activity',
      label: 'Activity',
      icon: 'tabicon_activity',
      testID: '#tabNoProfilesActivity',
      click: 'tab_no_profiles_activity',
    },
    {
      route: '/noProfiles/account',
      label: 'Account',
      icon: 'tabicon_account',
      testID: '#tabNoProfilesAccount',
      click: 'tab_account',
    },
  ],
}

export function MainTabRouter() {
  const { BadgeSource } = useContext(PartsContext)
  const isPainted = usePainted()
  return (
    <>
      <TabRow host="/main/tracker" />
      <Suspense>{isPainted && <BadgeSource />}</Suspense>
    </>
  )
}
/** The screens below show a pregnancy. */
export const PregnancyTabRouter = () => (
  <ActivityScreenTypeContext value={ActivityScreenType.Pregnancy}>
    <TabRow host="/pregnancy" />
  </ActivityScreenTypeContext>
)
export const NoProfilesRouter = () => <TabRow host="/noProfiles" />

const Tabs = createBottomTabNavigator()
/** As the navigator draws it. `useNavigationState` misses a tab that is chosen by a route's parameters. */
const ChosenContext = createContext<string | undefined>(undefined)

const TabRow = memo(({ host }: { host: TabHost }) => {
  return (
    <Tabs.Navigator
      initialRouteName={tabs[host][0].route}
      layout={({ children, state }) => (
        <ChosenContext value={state.routes[state.index]?.name}>{children}</ChosenContext>
      )}
      screenOptions={{ headerShown: false }}
      tabBar={({ navigation, state }) => <TabBar navigation={navigation} state={state} tabs={tabs[host]} />}
    >
      {tabs[host].map(({ label, route }) => (
        <Tabs.Screen key={route} name={route} options={{ title: label }}>
          {(props) => (
            <TabScene route={route}>
              <ErrorCatch>
                <LazyScreen {...props} name={route} />
              </ErrorCatch>
            </TabScene>
          )}
        </Tabs.Screen>
      ))}
    </Tabs.Navigator>
  )
})

/** The navigator only lays one tab over the others, which the browser would go on painting beneath it, and reach by keys. */
function TabScene({ children, route }: { children: ReactNode; route: Tab['route'] }) {
  const isChosen = useContext(ChosenContext) === route
  return <Box style={{ inset: 0, contentVisibility: isChosen ? undefined : 'hidden' }}>{children}</Box>
}
