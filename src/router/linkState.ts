/** From a link to the screens that it opens. */
import { getStateFromPath } from '@react-navigation/native'
import { linkingConfig } from './linkingConfig'
import { firstPathSegment, isTabHost, pathFromUrl, tabHostOfPrefix } from './linkPath'

export interface LinkState {
  index?: number
  routes: LinkRoute[]
}
interface LinkRoute {
  name: string
  key?: string
  params?: object
  state?: LinkState
}

/** Nothing when the path leads nowhere. */
export function stateFromLink(url: string): LinkState | undefined {
  const state = getStateFromPath(pathFromUrl(url), linkingConfig as Parameters<typeof getStateFromPath>[1]) as
    | LinkState
    | undefined
  if (state) overrideBaseRouteForProfile(state, url)
  return state
}

/** The path table always lays the baby's tabs beneath a screen; here they become those that the link names. Changes `state`. */
export function overrideBaseRouteForProfile(state: LinkState, url: string): void {
  const host = tabHostOfPrefix(firstPathSegment(url))
  const main = state.routes[0]?.state
  const base = main?.routes[0]
  if (!host || !main || !base || base.name === host || !isTabHost(base.name)) return
  // the link may open the tabs themselves: two rows of them would lie on each other
  const above = main.routes[1]?.name === host ? main.routes.slice(1) : [{ name: host }, ...main.routes.slice(1)]
  main.routes = above
  main.index = above.length - 1
}
