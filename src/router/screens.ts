import type { FunctionComponent } from 'react'
import type { NavigationOptions } from '~/component'

/** A screen takes `route` and `navigation`, and may carry what it tells its navigator. */
export type ScreenComponent = FunctionComponent<never> & {
  readonly navigationOptions?: NavigationOptions | ((props: never) => NavigationOptions | undefined)
}

/**
 * The screens that a feature brings, by route name, each behind a function, so that its code loads when it is first needed:
 *
 *     '/activity/diaper': () => import('./DiaperScreen').then((m) => m.DiaperScreen),
 *
 * A function that gives the component itself belongs to a screen that is part of the first download.
 */
export type Screens = { readonly [route: string]: () => Promise<ScreenComponent> | ScreenComponent }
