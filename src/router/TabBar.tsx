import type { BottomTabBarProps } from '@react-navigation/bottom-tabs'
import { CommonActions } from '@react-navigation/native'
import { memo, type ReactNode, useCallback } from 'react'
import { tagClick } from '~/client/tag'
import { Badge } from '~/component'
import type { TabParams } from '~/navigation/params'
import { Image, Pressable, Text, useSafeAreaInsets, View } from '~/platform/ui'
import { useBadgeContext } from '~/session/provider'
import { image } from '~/static'
import { useUi } from '~/ui/uiConfig'

export interface Tab {
  route: keyof TabParams
  label: string
  icon: `tabicon_${'activity' | 'history' | 'trend' | 'account'}`
  testID: string
  click: string
  badgeKey?: string
}

interface Props extends Pick<BottomTabBarProps, 'navigation' | 'state'> {
  tabs: readonly Tab[]
}

const HEIGHT = 49

/** In place of the navigator's own, which draws each icon twice and animates itself through the first frames of a start. */
export function TabBar({ navigation, state, tabs }: Props) {
  const { color } = useUi()
  const { bottom, left, right } = useSafeAreaInsets()
  const room = { height: HEIGHT + bottom, paddingBottom: bottom, paddingHorizontal: Math.max(left, right) }
  const chosen = state.routes[state.index]?.name
  const choose = useCallback(
    (name: string) => {
      const { key, routes } = navigation.getState()
      const params = routes.find((route) => route.name === name)?.params
      navigation.dispatch({ ...CommonActions.navigate(name, params), target: key })
    },
    [navigation],
  )
  return (
    <View role="tablist" style={[bar, room, { backgroundColor: color.whiteSurface, borderTopColor: color.grayLight }]}>
      {tabs.map((tab) => (
        <TabButton isChosen={tab.route === chosen} key={tab.route} onChoose={choose} tab={tab} />
      ))}
    </View>
  )
}

interface ButtonProps {
  tab: Tab
  isChosen: boolean
  onChoose(route: string): void
}

const TabButton = memo(({ isChosen, onChoose, tab }: ButtonProps) => {
  const { color, fontFamily } = useUi()
  const tint = isChosen ? color.kuviBlueWhite : color.uiTabInactive
  const onPress = () => {
    tagClick(tab.click)
    if (!isChosen) onChoose(tab.route)
  }
  return (
    <Pressable aria-selected={isChosen} onPress={onPress} role="tab" style={button} testID={tab.testID}>
      <TabBarIcon
        badgeKey={tab.badgeKey}
        icon={<Image source={image(tab.icon)} style={{ height: 25, tintColor: tint, width: 25 }} />}
      />
      <Text allowFontScaling={false} style={[label, { color: tint, fontFamily: fontFamily.sansSerif }]}>
        {tab.label}
      </Text>
    </Pressable>
  )
})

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

const bar = { borderTopWidth: 1, flexDirection: 'row' } as const
const button = { alignItems: 'center', flex: 1, paddingTop: 4.5 } as const
const iconBox = { alignItems: 'center', height: 29, justifyContent: 'center', width: 44 } as const
const label = { fontSize: 11, fontWeight: '500', marginTop: -0.5 } as const
