import type { StackNavigationOptions } from '@react-navigation/stack'
import type { Style } from '~/ui/style'

/** What a screen tells its navigator, and what our own headers read besides. */
export interface NavigationOptions extends StackNavigationOptions {
  /** Android: ground beneath the moving screens. */
  containerStyle?: Style
  headerRightTitleStyle?: HeaderButtonTint
  /** First part of the click names of an editor. */
  tagBase?: string
}
export interface HeaderButtonTint {
  color?: string
  disabledColor?: string
}

export interface NavigationOptionsProps {
  /** Options given from outside. */
  readonly navigationOptions?: NavigationOptions
}
type WithStatic<P> = {
  readonly navigationOptions?: NavigationOptions | ((props: P) => NavigationOptions | undefined)
}
// biome-ignore lint/suspicious/noConfusingVoidType: a function that only reads may end without an answer
type Answer = NavigationOptions | undefined | void

/**
 * Builds a screen's options on top of those given from outside and of the component's own. `fn` starts from the merged ones
 * and may answer nothing to leave them.
 */
export function wrapNavigationOptions<P extends NavigationOptionsProps = NavigationOptionsProps>(
  fn?: ((props: P & { navigationOptions: NavigationOptions }, given: NavigationOptions | undefined) => Answer) | null,
  Component?: WithStatic<P> | null,
): (props: P) => NavigationOptions {
  return (props) => {
    const given = props.navigationOptions
    const own = Component?.navigationOptions
    const merged = (typeof own === 'function' ? own(props) : { ...given, ...own }) ?? {}
    return fn?.({ ...props, navigationOptions: merged }, given) || merged
  }
}
