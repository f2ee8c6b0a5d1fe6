/*
 * Every navigation change comes through `handleNavigationStateChange`, which stores the state when
 * the innermost focused route is a listed editor and otherwise clears what was stored.
 * `loadPersistedNavState` reads it back for a given user and checks its outer shape. Storage
 * trouble is logged and never reaches the caller, so navigation goes on without a saved state.
 */
import { firebase } from '~/client/firebase'
import { named } from '~/client/log'
import { type Firebase, type Prefs, platform } from '~/platform'
import { isObject, pick } from '~/util/value'
import type { TrackEditorRoute } from './params'

/**
 * While an entry is being edited, the navigation state is kept on the device, so that the editor comes back with its
 * unsaved form when the system has ended the app in between.
 */
export interface NavState {
  /**
   * Position of the focused route; counts as 0 when absent.
   */
  readonly index?: number
  readonly routes: readonly NavRoute[]
}
interface NavRoute {
  readonly name?: string
  readonly params?: object
  readonly state?: NavState
}
export interface NavStateServices {
  firebase: Pick<Firebase, 'auth'>
  userPrefs: Pick<Prefs, 'get' | 'set' | 'clear'>
}

/**
 * The type rejects names that are no editor route, but doesn't demand that all are listed. Moving
 * to a route that isn't in the set clears the stored state.
 */
export const TRACK_EDITOR_ROUTES: ReadonlySet<string> = new Set<TrackEditorRoute>([
  '/activity/album',
  '/activity/diaper',
  '/activity/feed/bottle',
  '/activity/feed/breast',
  '/activity/feed/combo',
  '/activity/feed/solid',
  '/activity/grow',
  '/activity/grow/milestone',
  '/activity/medical/medicine',
  '/activity/medical/vaccine',
  '/activity/pump',
  '/activity/routine',
  '/activity/sleep',
  '/parent/activity/drink',
  '/parent/activity/feed',
  '/parent/activity/medical',
  '/parent/activity/mood',
  '/parent/activity/note',
  '/parent/activity/routine',
  '/parent/activity/sleep',
  '/pregnancy/appointment/edit',
  '/pregnancy/activity/health',
  '/pregnancy/activity/medication',
  '/pregnancy/activity/symptoms',
])

const log = named('routing/persistNavState')
const toKey = (userKey: string) => `${userKey}.navState`
/**
 * Built anew for each call that passes no services, so `platform.prefs` is read from the platform
 * installed at that time.
 */
const defaultServices = (): NavStateServices => ({ firebase, userPrefs: platform.prefs })

/**
 * Follows the focused route down to the innermost one: `Main` with a nested state at index 1 gives
 * the name of that second route. An index outside the list falls back to the first route, and an
 * empty list gives undefined.
 */
export function getLeafRouteName(state: NavState | null | undefined): string | undefined {
  const route = state?.routes?.[state.index ?? 0] ?? state?.routes?.[0]
  return route?.state ? getLeafRouteName(route.state) : route?.name
}

export const isPersistableState = (state: NavState | null | undefined): boolean =>
  TRACK_EDITOR_ROUTES.has(getLeafRouteName(state) ?? '')

/** Leaves the editor in front only what it needs to open again: toasts and the like would come up a second time. */
export function sanitizeStateForPersist<S extends NavState>(state: S): S {
  if (!state.routes?.length) return state
  const focused = state.index ?? 0
  // Only the focused path is rewritten; routes beneath keep their params. Copies are made because
  // the state handed in is still the navigator's own.
  return { ...state, routes: state.routes.map((route, i) => (i === focused ? sanitizeRoute(route) : route)) }
}

function sanitizeRoute(route: NavRoute): NavRoute {
  // A route with a nested state is only a container: its own params stay, and the trimming happens
  // further down.
  if (route.state) return { ...route, state: sanitizeStateForPersist(route.state) }
  if (!route.params) return route
  const { childKey, familyKey, form, trackKey } = route.params as Record<string, unknown>
  // An empty or null `trackKey` means a new entry and is dropped. A null `form` is kept, since the
  // filter below removes only undefined.
  const params = { childKey, familyKey, form, trackKey: trackKey || undefined }
  return {
    ...route,
    params: pick(
      params,
      Object.keys(params).filter((name) => params[name as keyof typeof params] !== undefined),
    ),
  }
}

/** Takes every new navigation state. */
export function handleNavigationStateChange(state: NavState | null | undefined, services = defaultServices()): void {
  const userKey = state && currentUser(services)
  // Without a state or a signed-in user nothing is touched, not even an earlier stored state.
  if (!userKey) return
  // Leaving the editor lands here, which keeps a finished entry from coming back at the next
  // start.
  if (!isPersistableState(state)) {
    services.userPrefs
      .clear(toKey(userKey))
      .catch((error) => log.warn('handleNavigationStateChange clear failed', error))
    return
  }
  let json: string
  try {
    // The form may hold something JSON can't express, such as a circular reference. Whatever was
    // stored before then stays. Dates come back as ISO text.
    json = JSON.stringify(sanitizeStateForPersist(state))
  } catch (error) {
    log.warn('handleNavigationStateChange serialize failed', error)
    return
  }
  // Not awaited, so a navigation change never waits for storage.
  services.userPrefs
    .set(toKey(userKey), json)
    .catch((error) => log.warn('handleNavigationStateChange save failed', error))
}

export async function loadPersistedNavState(
  userKey: string | null | undefined,
  services = defaultServices(),
): Promise<NavState | undefined> {
  if (!userKey) return undefined
  let json: string | null
  try {
    json = await services.userPrefs.get(toKey(userKey))
  } catch (error) {
    log.warn('loadPersistedNavState read failed', error)
    return undefined
  }
  if (!json) return undefined
  try {
    const state: unknown = JSON.parse(json)
    // Only the outermost level is checked, and here the index is required although the type leaves
    // it optional. Nested routes are taken as they were stored.
    if (isObject(state) && typeof state.index === 'number' && Array.isArray(state.routes)) {
      log.debug('loadPersistedNavState restored')
      return state as unknown as NavState
    }
    log.warn('loadPersistedNavState ignored malformed value')
  } catch (error) {
    log.warn('loadPersistedNavState parse failed', error)
  }
  return undefined
}

/**
 * Resolves even when clearing fails, so a caller can't tell from it that the state is gone.
 */
export async function clearPersistedNavState(services = defaultServices()): Promise<void> {
  const userKey = currentUser(services)
  if (!userKey) return
  try {
    await services.userPrefs.clear(toKey(userKey))
    log.debug('clearPersistedNavState cleared')
  } catch (error) {
    log.warn('clearPersistedNavState failed', error)
  }
}

/**
 * An exception while reading the user counts as nobody signed in.
 */
function currentUser(services: NavStateServices): string | undefined {
  try {
    return services.firebase.auth.currentUser?.uid
  } catch (error) {
    log.warn('resolveUserKey failed', error)
    return undefined
  }
}
