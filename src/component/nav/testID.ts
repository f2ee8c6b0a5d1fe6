interface NavState {
  readonly index?: number
  readonly routes: readonly { readonly name: string }[]
}
/** As much of a screen's navigation as its test ids need. */
export type NavigationLike = { readonly getState?: () => NavState | undefined } | null | undefined
interface Props {
  readonly navigation?: NavigationLike
}

/** The name of the focused route, seen from a component or its properties. */
export function routeNameTestID(source: Props | { readonly props: Props } | null | undefined): string | undefined {
  const props = source && 'props' in source ? source.props : (source as Props | null | undefined)
  const state = props?.navigation?.getState?.()
  return state?.routes[state.index ?? 0]?.name
}

/** Test id of a control in the header, e.g. "/activity/diaper#!headerLeft". */
export const headerRouteNameTestID = (source: Parameters<typeof routeNameTestID>[0], button = 'headerButton'): string =>
  `${routeNameTestID(source) ?? ''}#!${button}`
