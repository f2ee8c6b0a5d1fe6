/** Which part of the day counts as night, for a profile and for all of them together. */

import { nightBeginEnd as usual } from '~/client/constants'
import { ChildType, type NightBeginEnd } from '~/model/childType'
import { isEqualTimePartial, minutesOfDay, type TimePartial } from '~/util/date'
import type { Maybe } from '~/util/maybe'

interface NightOwner {
  readonly key?: string
  readonly childTypeKey?: string
  readonly nightBeginEnd?: Maybe<NightBeginEnd>
}
/** This device's settings, which hold anything. */
interface Config {
  readonly [name: string]: unknown
}

/** Parents and pregnancies can't set a night of their own. */
const FIXED: NightBeginEnd = { begin: { hours: 18 }, end: { hours: 6 } }

interface Named {
  child?: Maybe<NightOwner>
  childKey?: Maybe<string>
  childz?: Maybe<readonly NightOwner[]>
  localConfig?: Maybe<Config>
}
/** Nothing stands for the app's own night, 19:00 to 07:00. */
export function getNightBeginEnd({ child, childKey, childz, localConfig }: Named): NightBeginEnd | undefined {
  const profile = child ?? (childKey ? childz?.find(({ key }) => key === childKey) : undefined)
  const common = (localConfig?.nightBeginEnd ?? undefined) as NightBeginEnd | undefined
  const night = profile?.nightBeginEnd ?? (!profile || ChildType.of(profile).hasNightBeginEnd ? common : FIXED)
  if (!night || (night.begin && night.end)) return night
  // a half that couldn't be read would count as midnight
  return { begin: night.begin ?? usual.begin, end: night.end ?? usual.end }
}

/** One night that covers the nights of all babies; null without any. */
export function mergeNightBeginEnd({
  childz,
  localConfig,
}: Pick<Named, 'childz' | 'localConfig'>): NightBeginEnd | null {
  const nights = (childz ?? [])
    .filter((child) => ChildType.of(child).hasNightBeginEnd)
    .flatMap((child) => getNightBeginEnd({ child, localConfig }) ?? [])
    .map(({ begin, end }) => [minutesOfDay(begin), minutesOfDay(end)] as const)
  if (nights.length === 0) return null
  const begin = Math.min(...nights.map(([from]) => from))
  const last = Math.max(...nights.map(([from, to]) => (from < to ? to : to + DAY)))
  const end = last >= DAY ? last - DAY : last
  // together they cover the whole day: leave one minute of day, or begin and end would be the same
  const covered = last >= DAY && end >= begin
  return { begin: toTime(begin), end: toTime(covered ? (begin - 1 + DAY) % DAY : end) }
}

export const isEqualNightBeginEnd = (a: Maybe<NightBeginEnd>, b: Maybe<NightBeginEnd>): boolean =>
  a && b ? isEqualTimePartial(a.begin, b.begin) && isEqualTimePartial(a.end, b.end) : !a && !b

const DAY = 24 * 60
const toTime = (minutes: number): TimePartial => ({ hours: Math.floor(minutes / 60), minutes: minutes % 60 })
