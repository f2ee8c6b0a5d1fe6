/*
 * Counts running timers and waiting invitations from the model hooks and hands the counts to the
 * badge context, one per tab, and their sum to the app's icon. The timer count comes from a plain
 * function without hooks, which the test calls directly.
 */
import { useEffect } from 'react'
import { useChildz, useChildzLastTrackz, useFamilyInvitezSelf, useFamilyUserConfigz } from '~/component/model'
import type { ListedChild } from '~/model/childType'
import type { ChildzLastTrackz } from '~/model/familyModel/read/lastTrack'
import { FamilyUserConfigKeyz } from '~/model/userConfigTrack'
import { setAppIconBadgeNumber } from '~/native/notification'
import { useBadgeContext } from '~/session/provider'
import { TrackType } from '~/track/TrackType'

/** Draws nothing; marks the tabs behind which a timer runs or an invitation waits, and the app's icon. */
export function TabBadges(): null {
  const { childz } = useChildz()
  const { childzLastTrackz } = useChildzLastTrackz()
  const { familyUserConfigz } = useFamilyUserConfigz()
  const { familyInvitezSelf } = useFamilyInvitezSelf()
  const { set } = useBadgeContext()
  const activity = countRunningTimers(childzLastTrackz, familyUserConfigz, childz)
  // Several invitations still count as one.
  const account = familyInvitezSelf?.length ? 1 : 0
  useEffect(() => set('/activity', activity), [set, activity])
  useEffect(() => set('/account', account), [set, account])
  // With two timers and an invitation the icon shows 3; void keeps the call's result from reaching
  // React as a cleanup.
  useEffect(() => void setAppIconBadgeNumber(activity + account), [activity, account])
  return null
}

type Configz = { readonly [familyKey: string]: Parameters<typeof FamilyUserConfigKeyz.from>[0] } | null

/** One timer of the whole family counts once, however many babies it has. */
export function countRunningTimers(
  last: ChildzLastTrackz | null,
  configz: Configz,
  childz: readonly Pick<ListedChild, 'key' | 'childTypeKey'>[] | null,
): number {
  // Holds track keys, so a pump session found under two babies is one entry.
  const running = new Set<string | undefined>()
  for (const [childKey, entry] of Object.entries(last?.childzLastTrackz ?? {})) {
    const child = childz?.find(({ key }) => key === childKey)
    // The family's settings decide which groups are looked at; a timer in a group left out of them
    // isn't counted.
    for (const groupKey of FamilyUserConfigKeyz.from(configz?.[entry.familyKey], child).trackGroupKeyz) {
      const track = entry[groupKey]
      if (track && TrackType.byKey[track.trackTypeKey]?.isTimer(track)) running.add(track.key)
    }
  }
  return running.size
}
