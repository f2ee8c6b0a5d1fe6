/**
 * Exactly one row of tabs lies at the bottom of the stack. The toolkit would lay another one on top each time somebody switches between a baby and a
 * pregnancy, and keep them all running.
 */
import type { NavigationAction, Router, StackNavigationState } from '@react-navigation/native'
import type { TabHost } from '~/navigation/params'
import { createId } from '~/util/text'
import { isTabHost } from './linkPath'
import { tabs } from './tabs'

type State = StackNavigationState<Record<string, object | undefined>>

export const keepOneTabHost = <A extends NavigationAction>(original: Router<State, A>): Partial<Router<State, A>> => ({
  getStateForAction(state, action, options) {
    const target = toHost(action)
    if (!target) return original.getStateForAction(state, action, options)
    const { name, params } = target
    const [base] = state.routes
    const shown =
      base?.name === name
        ? { ...base, params: params ?? base.params }
        : { key: `${name}-${createId(Date.now())}`, name, params }
    return { ...state, index: 0, routes: [shown] }
  },
})

function toHost({ type, payload }: NavigationAction): { name: TabHost; params: object | undefined } | undefined {
  if (!['NAVIGATE', 'PUSH', 'POP_TO', 'REPLACE'].includes(type)) return undefined
  const { name, params } = payload as { name?: string; params?: { screen?: string; params?: object } & object }
  // profiles name their tabs as a screen of "/"
  if (name === '/' && params) {
    const { screen, params: below, ...rest } = params
    return toHost({
      type,
      payload: { name: screen, params: below ?? (Object.keys(rest).length > 0 ? rest : undefined) },
    })
  }
  if (!isTabHost(name)) return undefined
  // what names a profile is meant for the screen of its first tab
  const isForTab = params && !('screen' in params) && Object.keys(params).length > 0
  return { name, params: isForTab ? { screen: tabs[name][0].route, params } : params }
}
