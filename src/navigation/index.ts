import { useNavigation as useAnyNavigation } from '@react-navigation/native'
import type { StackNavigationProp } from '@react-navigation/stack'
import type { RouteName, RouteParams } from './params'

type Stack = StackNavigationProp<{ [R in RouteName]: RouteParams[R] }>

/**
 * Moves between the app's screens; knows every route and its parameters. `R` is the screen's own route and matters to
 * `setParams` alone: a piece that serves many screens takes a plain `Navigation`, or picks what it needs of it.
 */
export interface Navigation<R extends RouteName = RouteName>
  extends Pick<
    Stack,
    | 'addListener'
    | 'canGoBack'
    | 'dispatch'
    | 'getParent'
    | 'getState'
    | 'goBack'
    | 'isFocused'
    | 'navigate'
    | 'pop'
    | 'popTo'
    | 'popToTop'
    | 'push'
    | 'replace'
    | 'reset'
    | 'setOptions'
  > {
  setParams(params: Partial<RouteParams[R]>): void
}

/** What every screen is given, and its `navigationOptions`, too. */
export interface ScreenProps<R extends RouteName = RouteName> {
  readonly navigation: Navigation<R>
  readonly route: { readonly key: string; readonly name: R; readonly params: Readonly<RouteParams[R]> }
}

export const useNavigation = (): Navigation => useAnyNavigation<Navigation>()
