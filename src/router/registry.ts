/** The screens of all features, loaded when they are first needed. */
import { screens as account } from '~/account/routes'
import { screens as activity } from '~/activity/routes'
import { named } from '~/client/log'
import { screens as dynamic } from '~/dynamic/routes'
import { screens as history } from '~/history/routes'
import { screens as onboard } from '~/onboard/routes'
import { runAfterInteractions } from '~/platform/ui'
import { screens as pregnancy } from '~/pregnancy/routes'
import { screens as reminder } from '~/reminder/routes'
import { screens as trend } from '~/trend/routes'
import type { RouteName } from './params'
import type { ScreenComponent, Screens } from './screens'

const log = named('router')
const screens = new Map<string, Screens[string]>(
  [account, activity, dynamic, history, onboard, pregnancy, reminder, trend].flatMap((feature) => Object.entries(feature)),
)

/** Missing: no feature brings this screen. */
export type Loading = { status: 'missing' | 'loading' | 'failed' } | { status: 'ready'; Screen: ScreenComponent }
const missing: Loading = { status: 'missing' }
const loading: Loading = { status: 'loading' }
const failed: Loading = { status: 'failed' }

const loaded = new Map<string, Loading>()
const listeners = new Set<() => void>()

function set(name: string, next: Loading): Loading {
  loaded.set(name, next)
  for (const listener of [...listeners]) listener()
  return next
}

export const registry = {
  subscribe(listener: () => void): () => void {
    listeners.add(listener)
    return () => listeners.delete(listener)
  },
  get: (name: RouteName): Loading => loaded.get(name) ?? (screens.has(name) ? loading : missing),

  /** Never fails; what could not be loaded may be tried again. */
  async load(name: RouteName): Promise<void> {
    const load = screens.get(name)
    const before = loaded.get(name)
    if (!load || before?.status === 'ready' || before?.status === 'loading') return
    try {
      const answer = load()
      if (!(answer instanceof Promise)) return void set(name, { status: 'ready', Screen: answer })
      set(name, loading)
      set(name, { status: 'ready', Screen: await answer })
    } catch (error) {
      log.warn(`loading ${name} failed`, error)
      set(name, failed)
    }
  },

  /** Fetches the rest while the phone has nothing better to do, so that screens open at once. */
  loadRest(): () => void {
    let stopped = false
    const next = async (names: readonly string[]) => {
      for (const name of names) {
        await new Promise<void>((resolve) => runAfterInteractions(resolve))
        if (stopped) return
        await registry.load(name as RouteName)
      }
    }
    void next([...screens.keys()])
    return () => {
      stopped = true
    }
  },
}
