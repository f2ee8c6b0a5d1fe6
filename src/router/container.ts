/** The one navigation container of the app, as the code around it sees it. */
import {
  CommonActions,
  createNavigationContainerRef,
  type NavigationState,
  type PartialState,
} from '@react-navigation/native'
import type { LinkState } from './linkState'

export const navigationRef = createNavigationContainerRef()

const handlers = new Set<() => void>()
// one listener for good, and the handlers behind it: the toolkit can't remove one that was added before the container was there
navigationRef.addListener('state', () => {
  for (const handler of [...handlers]) handler()
})
/** Called after every change of the screens, the first ones of a new container included. Returns the function that ends it. */
export function onScreens(handler: () => void): () => void {
  handlers.add(handler)
  return () => handlers.delete(handler)
}

/** The stack of a signed-in user, while it is shown. */
export function mainState(): NavigationState | undefined {
  const root = navigationRef.isReady() ? navigationRef.getRootState()?.routes[0] : undefined
  // a state that no navigator has taken up yet has no key
  return root?.name === 'Main' && root.state?.key ? (root.state as NavigationState) : undefined
}

/** Puts other screens on the main stack; those that are on it already go on. */
export function resetMain(
  main: NavigationState,
  { routes, index = routes.length - 1 }: LinkState | Pick<NavigationState, 'routes' | 'index'>,
): void {
  const state = { index, routes } as PartialState<NavigationState>
  navigationRef.dispatch({ ...CommonActions.reset(state), target: main.key })
}
