import type { Navigation } from './index'
import type { EditorParams, RouteName, RouteParams, TrackEditorRoute } from './params'

type TargetOf<R extends RouteName> = R extends unknown
  ? undefined extends RouteParams[R]
    ? { readonly routeName: R; readonly params?: RouteParams[R] }
    : { readonly routeName: R; readonly params: RouteParams[R] }
  : never

/** A screen and what it is opened with, as a value: where a record, a card or a reminder leads. */
export type NavTarget =
  | TargetOf<RouteName>
  // said once more for all editors together: the compiler tries no more than 25 routes one by one
  | { readonly routeName: TrackEditorRoute; readonly params: EditorParams }

/** Opens the target; `replace` puts it in the place of the screen that asks. */
export function openTarget<How extends 'navigate' | 'push' | 'replace' = 'navigate'>(
  navigation: Pick<Navigation, NoInfer<How>>,
  { params, routeName }: NavTarget,
  how = 'navigate' as How,
): void {
  // the union has paired the two already, which the compiler forgets once they are apart
  const open = navigation[how] as (routeName: RouteName, params: object | undefined) => void
  open(routeName, params)
}
