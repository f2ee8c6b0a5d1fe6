import { named } from './log'
import { AllMetric, type MetricAttributes } from './metric'

const log = named('client/tag')

// usage figures are never worth a failed press
function quietly(send: () => void) {
  try {
    send()
  } catch (error) {
    log.warn('metric failed', error)
  }
}

export const tagClick = (target: string): void => quietly(() => AllMetric.tagClick(target))
export const tagEvent = (event: string, attributes?: MetricAttributes): void =>
  quietly(() => AllMetric.tagEvent(event, attributes))
export const tagUser = (user: string | null | undefined): void => quietly(() => AllMetric.tagUser(user))
export const tagScreen = (screen: string | null | undefined): void => quietly(() => AllMetric.tagScreen(screen))

/** Sends the click, when it has a name, and then runs the handler. */
export const wrapTagClick =
  <A extends unknown[], R>(target: string | null | undefined, handler?: ((...args: A) => R) | null) =>
  (...args: A): R | undefined => {
    if (target) tagClick(target)
    return handler?.(...args)
  }

let shown: string | undefined
const contextz: string[] = []

/** Names what happens outside any screen, e.g. "background" while a push message is handled, until it is popped. */
export function pushTagScreen(name: string): void {
  contextz.push(name)
  tagScreen(name)
}
export function popTagScreen(): void {
  contextz.pop()
  tagScreen(contextz.at(-1) ?? shown)
}

interface NavState {
  readonly index?: number
  readonly routes: readonly { readonly name: string; readonly state?: NavState }[]
}
/** Given every new navigation state; reports the route that is in front when it is another one than before. */
export function handleNavigationStateChange(state: NavState | undefined): void {
  let route = state && focused(state)
  while (route?.state) route = focused(route.state)
  if (!route || route.name === shown) return
  shown = route.name
  tagScreen(shown)
}
const focused = ({ index, routes }: NavState) => routes[index ?? routes.length - 1]

/** For the `ref` of a field that holds a password or the like: recordings and captures leave it out. */
export function tagSecret(view: unknown): void {
  if (view && typeof (view as Partial<Element>).setAttribute === 'function')
    (view as Element).setAttribute('data-secret', 'true')
}
