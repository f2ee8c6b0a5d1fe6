import { defaultNavigationOptions, type NavigationOptions } from '~/component'
import { flattenStyle } from '~/ui/style'
import { uiConfig } from '~/ui/uiConfig'

/** A header without title or edge, in the colour of the page, for signing in and setting up. */
export function authNavigationOptions(props: object): NavigationOptions {
  const { color } = uiConfig(props)
  const options = defaultNavigationOptions(props)
  return {
    ...options,
    headerBackButtonDisplayMode: 'minimal',
    headerStyle: {
      ...flattenStyle(options.headerStyle),
      backgroundColor: color.warmNeutral,
      borderBottomWidth: 0,
      elevation: 0,
      shadowColor: 'transparent',
    },
    headerTintColor: color.kuviBlueWhite,
    headerTitle: () => null,
  }
}
