import { useMemo } from 'react'
import type { ChildTypeKey } from '~/commons/types'
import { firstPathSegment, parseUrl } from './linkPath'

/** As much of a profile as links need. */
export interface LinkedProfile {
  readonly key: string
  readonly familyKey: string
  readonly childTypeKey: ChildTypeKey
}
export interface Profilez {
  readonly childz: readonly LinkedProfile[] | null | undefined
  readonly isLoading: boolean
}
export interface ActiveProfile {
  readonly profile?: LinkedProfile
  readonly profileType?: ChildTypeKey
  readonly hasNoProfiles: boolean
  /** The link names a profile or a family in which the user has none. */
  readonly isUnresolvable: boolean
  readonly isLoading: boolean
}

const kinds = new Map<string, ChildTypeKey>([
  ['child', 'CHILD'],
  ['pregnancy', 'PREGNANCY'],
  ['postpartum', 'PARENT'],
])

/** The kind whose tabs were shown last, unless its last profile has gone since. */
export function kindOfTabs({ childz }: Profilez, last: ChildTypeKey | null | undefined) {
  const isGone = last && childz?.length && !childz.some(({ childTypeKey }) => childTypeKey === last)
  return isGone ? childz[0]?.childTypeKey : last
}

/** The profile that a link is about; without a link the one that the app shows. */
export function toActiveProfile(
  { childz, isLoading }: Profilez,
  url: string | null | undefined,
  localKind: ChildTypeKey | null | undefined,
  selectedKey: string | null | undefined,
): ActiveProfile {
  if (isLoading) return { hasNoProfiles: false, isUnresolvable: false, isLoading }
  const profiles = childz ?? []
  const query = url ? parseUrl(url)?.searchParams : undefined
  const linkKind = url && query ? kinds.get(firstPathSegment(url)) : undefined
  const childKey = query?.get('childKey')
  const familyKey = query?.get('familyKey')

  const found = (
    profile: LinkedProfile | undefined,
    profileType = profile?.childTypeKey,
    isUnresolvable = false,
  ): ActiveProfile => ({
    profile,
    profileType,
    hasNoProfiles: profiles.length === 0,
    isUnresolvable,
    isLoading: false,
  })
  const named = (profile: LinkedProfile | undefined) => (profile ? found(profile) : found(undefined, linkKind, true))

  if (childKey) return named(profiles.find(({ key }) => key === childKey))
  if (familyKey) {
    const family = profiles.filter((profile) => profile.familyKey === familyKey && profile.childTypeKey !== 'PREGNANCY')
    return named(family.find(({ key }) => key === selectedKey) ?? family[0])
  }
  const kind = linkKind ?? localKind
  if (kind)
    return found(
      profiles.find(({ childTypeKey }) => childTypeKey === kind),
      kind,
    )
  return found(profiles.length === 1 ? profiles[0] : undefined)
}

export function useActiveProfile(
  { childz, isLoading }: Profilez,
  url: string | null | undefined,
  localKind: ChildTypeKey | null | undefined,
  selectedKey: string | null | undefined,
): ActiveProfile {
  return useMemo(
    () => toActiveProfile({ childz, isLoading }, url, localKind, selectedKey),
    [childz, isLoading, url, localKind, selectedKey],
  )
}
