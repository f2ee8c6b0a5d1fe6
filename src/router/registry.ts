/** The screens of all features, loaded when they are first needed. */
import { named } from '~/client/log'
import type { Navigation } from '~/navigation'
import { runAfterInteractions } from '~/platform/ui'
import { assert } from '~/util/assert'
import { wait } from '~/util/async'
import type { LoadScreen, ScreenComponent, Screens } from './screens'

const log = named('router')
const FIRST_DELAY_MILLIS = 200
const REST_DELAY_MILLIS = 1000
/** What the app is mostly opened for. */
const FIRST: readonly Name[] = [
  '/activity/diaper',
  '/select/trackTypeForGroup',
  '/activity/feed/breast',
  '/activity/feed/bottle',
  '/activity/sleep',
  '/history',
  '/trend',
  '/account',
]
const screens = new Map<string, LoadScreen<NavigatorProps>>()
type Name = keyof Screens

/** What a navigator hands to a screen, of whichever route. */
export interface NavigatorProps {
  readonly navigation: Pick<Navigation, 'goBack'> & { setOptions(options: object): void }
  readonly route: { readonly name: string; readonly params?: object }
}

export type Loading = { status: 'loading' | 'failed' } | { status: 'ready'; Screen: ScreenComponent<NavigatorProps> }
const loading: Loading = { status: 'loading' }
const failed: Loading = { status: 'failed' }

const loaded = new Map<string, Loading>()
const running = new Map<string, Promise<void>>()
const listeners = new Set<() => void>()

function set(name: string, next: Loading): Loading {
  loaded.set(name, next)
  for (const listener of [...listeners]) listener()
  return next
}

async function load(name: Name): Promise<void> {
  const screen = screens.get(name)
  if (loaded.get(name)?.status === 'ready') return
  try {
    assert(screen, `no screen for ${name}`)
    const answer = screen()
    if (!(answer instanceof Promise)) return void set(name, { status: 'ready', Screen: answer })
    set(name, loading)
    set(name, { status: 'ready', Screen: await answer })
  } catch (error) {
    log.warn(`loading ${name} failed`, error)
    set(name, failed)
  }
}

export const registry = {
  /** Features are handed in, not imported: their screens may use the registry themselves. */
  add(feature: Screens): void {
    // `Screens` has held each one against its route, and a navigator shows it under that name only
    for (const [name, load] of Object.entries(feature)) screens.set(name, load as LoadScreen<NavigatorProps>)
  },
  subscribe(listener: () => void): () => void {
    listeners.add(listener)
    return () => listeners.delete(listener)
  },
  get: (name: Name): Loading => loaded.get(name) ?? loading,

  /** Never fails; what could not be loaded may be tried again. Whoever asks while it is on its way waits for it, too. */
  load(name: Name): Promise<void> {
    const before = running.get(name)
    if (before) return before
    const run = load(name).finally(() => running.delete(name))
    running.set(name, run)
    return run
  },

  /** Fetches the screens of the app while the phone has nothing better to do, so that they open at once. */
  loadRest(): () => void {
    let stopped = false
    const loadAfter = async (millis: number, names: readonly Name[]) => {
      await wait(millis)
      for (const name of names) {
        await new Promise<void>((resolve) => runAfterInteractions(resolve, millis))
        if (stopped) return
        await registry.load(name)
      }
    }
    // signing in is over, and content pages load when there is one to draw
    const rest = [...screens.keys()].filter((name) => !/^(\/auth\/|\/postAuth\/|Onboarding|\/dynamic\/)/.test(name))
    // the first screen is still busy with its data
    void loadAfter(FIRST_DELAY_MILLIS, FIRST).then(() => loadAfter(REST_DELAY_MILLIS, rest as Name[]))
    return () => {
      stopped = true
    }
  },
}
