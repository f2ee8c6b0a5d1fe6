import { useEffect, useState } from 'react'
import type { ActiveProfile } from './activeProfile'
import { pathPrefixForChildType, tabHostOfPrefix } from './linkPath'
import { registry } from './registry'
import { tabs } from './tabs'

/** True once the code of the screen that comes first is there, so that it never flashes up empty. */
export function useFirstScreens(
  face: string | undefined,
  userKey: string | null,
  { hasNoProfiles, profileType }: ActiveProfile,
): boolean {
  const [ready, setReady] = useState<string>()
  const host = hasNoProfiles ? '/noProfiles' : (tabHostOfPrefix(pathPrefixForChildType(profileType)) ?? '/main/tracker')
  // most who are signed in go home: its code comes while their data are being opened
  useEffect(() => {
    if (userKey) void registry.load('/activity')
  }, [userKey])
  useEffect(() => {
    if (!face) return
    const first = face === 'Main' ? tabs[host][0].route : face === 'Auth' ? '/auth/onboard' : 'Onboarding'
    // a screen that can't be loaded says so itself
    void registry.load(first).then(() => setReady(face))
  }, [face, host])
  // later changes of the face happen while a screen is shown: they must not bring the splash back
  return ready !== undefined
}
