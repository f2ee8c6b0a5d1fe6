/** The three rows of tabs at the bottom of the app: for a baby or the user, for a pregnancy, and for nobody yet. */
import { createBottomTabNavigator } from '@react-navigation/bottom-tabs'
import { useNavigationState } from '@react-navigation/native'
import { type ReactNode, Suspense, useContext } from 'react'
import { tagClick } from '~/client/tag'
import { Badge } from '~/component'
import { ActivityScreenType, ActivityScreenTypeContext } from '~/component/model'
import type { TabHost, TabParams } from '~/navigation/params'
import { Box, Image, View } from '~/platform/ui'
import { useBadgeContext } from '~/session/provider'
import { image } from '~/static'
import { useUi } from '~/ui/uiConfig'
import { pick } from '~/util/value'
import { LazyScreen, screenOptions } from './LazyScreen'
import { PartsContext } from './parts'
import type { NavigatorProps } from './registry'

interface Tab {
  route: keyof TabParams
  label: string
  icon: `tabicon_${'activity' | 'history' | 'trend' | 'account'}`
  testID: string
  click: string
  badgeKey?: string
}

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
  return (
    <>
      <TabRow host="/main/tracker" />
      <Suspense>
        <BadgeSource />
      </Suspense>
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

function TabRow({ host }: { host: TabHost }) {
  const { color, fontFamily } = useUi()
  return (
    <Tabs.Navigator
      initialRouteName={tabs[host][0].route}
      screenOptions={{
        headerShown: false,
        tabBarActiveTintColor: color.kuviBlueWhite,
        tabBarInactiveTintColor: color.uiTabInactive,
        tabBarLabelPosition: 'below-icon',
        tabBarLabelStyle: { fontFamily: fontFamily.sansSerif, fontSize: 11 },
        tabBarStyle: { backgroundColor: color.whiteSurface, borderTopColor: color.grayLight, borderTopWidth: 1 },
      }}
    >
      {tabs[host].map(({ badgeKey, click, icon, label, route, testID }) => (
        <Tabs.Screen
          key={route}
          listeners={{ tabPress: () => tagClick(click) }}
          name={route}
          options={(props: NavigatorProps) => ({
            ...pick(screenOptions(route, props, { title: label }), ['headerShown', 'title']),
            tabBarButtonTestID: testID,
            tabBarIcon: ({ color: tintColor, size }) => (
              <TabBarIcon
                badgeKey={badgeKey}
                icon={<Image source={image(icon)} style={{ height: size, tintColor, width: size }} />}
              />
            ),
            tabBarLabel: label,
          })}
        >
          {(props) => (
            <TabScene route={route}>
              <LazyScreen {...props} name={route} />
            </TabScene>
          )}
        </Tabs.Screen>
      ))}
    </Tabs.Navigator>
  )
}

/** The navigator only lays one tab over the others, which the browser would go on painting beneath it, and reach by keys. */
function TabScene({ children, route }: { children: ReactNode; route: Tab['route'] }) {
  const isChosen = useNavigationState(({ index, routes }) => routes[index]?.name === route)
  return <Box style={{ inset: 0, contentVisibility: isChosen ? undefined : 'hidden' }}>{children}</Box>
}

/** With a dot while something waits behind the tab. */
export function TabBarIcon({ badgeKey, icon }: { badgeKey?: string; icon: ReactNode }) {
  const badges = useBadgeContext()
  return (
    <View style={iconBox}>
      {icon}
      {badgeKey && badges.get(badgeKey) !== 0 ? <Badge /> : null}
    </View>
  )
}
const iconBox = { alignItems: 'center', height: 29, justifyContent: 'center', width: 44 } as const
