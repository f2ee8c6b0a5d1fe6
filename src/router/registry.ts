/** The screens of all features, loaded when they are first needed. */
import { named } from '~/client/log'
import type { Navigation } from '~/navigation'
import { runAfterInteractions } from '~/platform/ui'
import { assert } from '~/util/assert'
import { wait } from '~/util/async'
import type { LoadScreen, ScreenComponent, Screens } from './screens'

const log = named('router')
const REST_DELAY_MILLIS = 1500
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
    const next = async () => {
      // the first screen is still busy with its data
      await wait(REST_DELAY_MILLIS)
      for (const name of screens.keys()) {
        // signing in is over, and content pages load when there is one to draw
        if (/^(\/auth\/|\/postAuth\/|Onboarding|\/dynamic\/)/.test(name)) continue
        await new Promise<void>((resolve) => runAfterInteractions(resolve))
        if (stopped) return
        await registry.load(name as Name)
      }
    }
    void next()
    return () => {
      stopped = true
    }
  },
}
