import { createNavigatorFactory, StackRouter, useNavigationBuilder, useTheme } from '@react-navigation/native'
import type { createStackNavigator } from '@react-navigation/stack'
import { View } from '~/platform/ui'

/** A stack that holds one screen at a time. Nothing moves in it, so it does without the cards that every step in the app would draw again. */
export const Root: ReturnType<typeof createStackNavigator> = createNavigatorFactory(RootNavigator)()

function RootNavigator(props: Parameters<typeof useNavigationBuilder>[1]) {
  const { descriptors, render, state } = useNavigationBuilder(StackRouter, props)
  const backgroundColor = useTheme().colors.background
  const key = state.routes[state.index]?.key ?? ''
  return render(
    <View key={key} style={{ backgroundColor, flex: 1, overflow: 'hidden' }}>
      {descriptors[key]?.render()}
    </View>,
  )
}
