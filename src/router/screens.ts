import type { JSXElementConstructor } from 'react'
import type { NavigationOptions } from '~/component'
import type { ScreenProps } from '~/navigation'
import type { RouteName, TabHost } from '~/navigation/params'

/** A screen may carry what it tells its navigator; a function gets the options that it would have otherwise, too. */
export type ScreenComponent<Props> = JSXElementConstructor<Props> & {
  readonly navigationOptions?:
    | NavigationOptions
    | ((props: Props & { navigationOptions: NavigationOptions }) => NavigationOptions | undefined)
}

export type LoadScreen<Props> = () => Promise<ScreenComponent<Props>> | ScreenComponent<Props>

/**
 * The screens that a feature brings, by route name, each behind a function, so that its code loads when it is first needed:
 *
 *     '/activity/diaper': () => import('./DiaperScreen').then((m) => m.DiaperScreen),
 *
 * A function that gives the component itself belongs to a screen that is part of the first download.
 */
export type Screens = Partial<AllScreens>

/** A screen for every route; the rows of tabs are the router's own. */
export type AllScreens = { readonly [R in Exclude<RouteName, TabHost>]: LoadScreen<ScreenProps<R>> } & {
  /** The stack of questions to a new user is loaded like a screen. */
  readonly Onboarding: LoadScreen<object>
}
