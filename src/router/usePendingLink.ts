import type { NavigationState } from '@react-navigation/native'
import { useCallback, useEffect, useReducer, useRef } from 'react'
import { named } from '~/client/log'
import { readForms } from '~/component/form/readForms'
import { createId } from '~/util/text'
import { isObject } from '~/util/value'
import type { ActiveProfile, LinkedProfile } from './activeProfile'
import { mainState, onScreens, resetMain } from './container'
import { hasProfilePrefix, injectProfileKeys, rewriteForDispatch } from './linkPath'
import { type LinkState, stateFromLink } from './linkState'
import type { Session } from './session'

const log = named('router')

/** Follows a link as soon as the app can: signed in, set up, and knowing for which profile it is. */
export function usePendingLink(
  url: string | undefined,
  done: () => void,
  session: Session,
  active: ActiveProfile,
  mainKey: string | undefined,
): void {
  const { isOnboarded, localKind, profiles, selectedKey, selectProfile, userKey } = session
  const openFor = useOpenFor(selectProfile)
  const [tries, tryAgain] = useReducer((count: number) => count + 1, 0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the link waits for the main stack, and for the form that lies on it
  useEffect(() => {
    if (!url || active.isLoading || !userKey || !isOnboarded) return
    if (!hasProfilePrefix(url) && !active.profileType && !active.hasNoProfiles) return
    if (active.isUnresolvable) {
      log.warn('dropping unresolvable deep link:', url)
      return done()
    }
    const main = mainState()
    if (!main) return
    if (hasUnreadForm(main)) {
      const offs = [onScreens(tryAgain), readForms.subscribe(tryAgain)]
      return () => {
        for (const off of offs) off()
      }
    }

    log.debug('processing pendingUrl:', url)
    const { profile } = active
    const kinds = profiles.childz?.map(({ childTypeKey }) => childTypeKey) ?? []
    const dispatchUrl = rewriteForDispatch(
      injectProfileKeys(url, { childKey: profile?.key, familyKey: profile?.familyKey }),
      {
        activeChildType: profile?.childTypeKey ?? localKind ?? kinds[0],
        availableChildTypes: kinds,
        hasNoProfiles: active.hasNoProfiles,
      },
    )
    log.debug('dispatchUrl:', dispatchUrl)
    const screens = stateFromLink(dispatchUrl)?.routes[0]
    const isForOther = profile && profile.key !== selectedKey && /[?&](childKey|familyKey)=/.test(url)
    if (screens?.name === 'Main' && screens.state) openFor(isForOther ? profile : undefined, main, screens.state)
    else log.debug('the link leads to no screen')
    done()
  }, [url, active, selectedKey, profiles, localKind, selectProfile, userKey, isOnboarded, mainKey, tries])
}

/** An entry that came back after a restart, and can't ask yet whether to discard what was typed. */
function hasUnreadForm({ index, routes }: NavigationState): boolean {
  const { key, params } = routes[index] ?? {}
  return isObject((params as { form?: unknown } | undefined)?.form) && !readForms.has(key ?? '')
}

/**
 * Opens screens, and selects their profile once they are there. An entry that is being typed asks first, and may stay: behind it, the app
 * would have gone over to another baby, and what is recorded next would be that one's.
 */
function useOpenFor(selectProfile: Session['selectProfile']) {
  const awaited = useRef<{ profile: LinkedProfile | undefined; routeKey: string }>(undefined)
  const arrive = useCallback(() => {
    const { profile, routeKey } = awaited.current ?? {}
    if (!mainState()?.routes.some(({ key }) => key === routeKey)) return
    awaited.current = undefined
    if (profile) selectProfile(profile)
  }, [selectProfile])
  useEffect(() => onScreens(arrive), [arrive])

  return (profile: LinkedProfile | undefined, main: NavigationState, { routes }: LinkState) => {
    const routeKey = `link-${createId(Date.now())}`
    awaited.current = { profile, routeKey }
    resetMain(main, {
      routes: routes.map((route, at) => (at === routes.length - 1 ? { ...route, key: routeKey } : route)),
    })
    arrive()
  }
}
