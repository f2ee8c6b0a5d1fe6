import { useNavigation as useAnyNavigation } from '@react-navigation/native'
import type { StackNavigationProp } from '@react-navigation/stack'
import type { RouteName, RouteParams } from './params'

/** Moves between the app's screens; knows every route and its parameters. */
export type Navigation<R extends RouteName = RouteName> = StackNavigationProp<{ [K in RouteName]: RouteParams[K] }, R>

/** What every screen is given. */
export interface ScreenProps<R extends RouteName = RouteName> {
  readonly navigation: Navigation<R>
  readonly route: { readonly key: string; readonly name: R; readonly params: Readonly<RouteParams[R]> }
}

export const useNavigation = (): Navigation => useAnyNavigation<Navigation>()
