import { useEffect, useRef } from 'react'
import type { ActiveProfile } from './activeProfile'
import { mainState, onScreens, resetMain } from './container'
import { isTabHost, pathPrefixForChildType, tabHostOfPrefix } from './linkPath'
import type { Session } from './session'

/** Keeps the tabs at the bottom in line with the user's profiles: once after the start, and whenever the last profile is gone. */
export function useProfileTabs(
  { isOnboarded, userKey }: Session,
  { hasNoProfiles, isLoading, profileType }: ActiveProfile,
): void {
  const isAligned = useRef(false)
  useEffect(() => {
    if (!isOnboarded) isAligned.current = false
    if (!userKey || isLoading) return
    const align = () => {
      const main = mainState()
      const [base, ...above] = main?.routes ?? []
      if (!main || !base) return
      if (hasNoProfiles) {
        isAligned.current = false
        const shown = main.routes[main.index]?.name
        if (shown === '/main/tracker' || shown === '/pregnancy') resetMain(main, { routes: [{ name: '/noProfiles' }] })
        return
      }
      const expected = tabHostOfPrefix(pathPrefixForChildType(profileType))
      if (isAligned.current || !isOnboarded || !expected) return
      isAligned.current = true
      // what lies above stays: it may be an entry that was being typed when the app ended
      if (base.name !== expected)
        resetMain(main, { routes: [{ name: expected }, ...(isTabHost(base.name) ? above : main.routes)] })
    }
    align()
    return onScreens(align)
  }, [userKey, isOnboarded, isLoading, hasNoProfiles, profileType])
}
