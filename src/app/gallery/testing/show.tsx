import { NavigationContainer } from '@react-navigation/native'
import { createStackNavigator } from '@react-navigation/stack'
import { defaultNavigationOptions } from '~/component'
import { AppRegistry, SafeAreaProvider, setUiColors, UiHost, View } from '~/platform/ui'
import { UiProvider, uiConfig, uiStyle, useUi } from '~/ui/uiConfig'
import { GalleryScreen } from '../GalleryScreen'

const Stack = createStackNavigator()

/** The gallery on a phone of its own, without the rest of the app. */
export function show(): void {
  const colorSystemParts = () => setUiColors({ dark: uiConfig.darkActive })
  uiConfig.onChange(colorSystemParts)
  uiConfig.darkActive = new URLSearchParams(location.search).has('dark')
  colorSystemParts()
  AppRegistry.registerComponent('gallery', () => Gallery)
  AppRegistry.runApplication('gallery', { rootTag: document.getElementById('root') })
}

const Gallery = () => (
  <UiProvider>
    <View style={uiStyle.absoluteFill}>
      <SafeAreaProvider>
        <Screens />
      </SafeAreaProvider>
      <UiHost />
    </View>
  </UiProvider>
)

function Screens() {
  useUi()
  return (
    <NavigationContainer>
      <Stack.Navigator screenOptions={defaultNavigationOptions}>
        <Stack.Screen component={GalleryScreen} name="Gallery" />
      </Stack.Navigator>
    </NavigationContainer>
  )
}
