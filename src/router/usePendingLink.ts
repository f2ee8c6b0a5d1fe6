import { useEffect } from 'react'
import { named } from '~/client/log'
import type { ActiveProfile } from './activeProfile'
import { mainState, resetMain } from './container'
import { hasProfilePrefix, injectProfileKeys, rewriteForDispatch } from './linkPath'
import { stateFromLink } from './linkState'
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
  // biome-ignore lint/correctness/useExhaustiveDependencies: the link waits for the main stack
  useEffect(() => {
    if (!url || active.isLoading || !userKey || !isOnboarded) return
    if (!hasProfilePrefix(url) && !active.profileType && !active.hasNoProfiles) return
    if (active.isUnresolvable) {
      log.warn('dropping unresolvable deep link:', url)
      return done()
    }
    const main = mainState()
    if (!main) return

    log.debug('processing pendingUrl:', url)
    const { profile } = active
    if (profile && profile.key !== selectedKey && /[?&](childKey|familyKey)=/.test(url))
      setTimeout(() => selectProfile(profile), 0)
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
    if (screens?.name === 'Main' && screens.state) resetMain(main, screens.state)
    else log.debug('the link leads to no screen')
    done()
  }, [url, active, selectedKey, profiles, localKind, selectProfile, userKey, isOnboarded, mainKey])
}
