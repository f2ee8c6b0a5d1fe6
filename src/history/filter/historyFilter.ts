/** What the user has narrowed the history to. It is stored once for all profiles. */
import type { Track, TrackGroupKey, TrackTypeKey } from '~/commons/types'
import { TrackType } from '~/track/TrackType'
import { isPresent } from '~/util/maybe'

/** The choices that are on. */
export interface HistoryFilter {
  /** "note" and "photo". */
  trackSpecial: ReadonlySet<string>
  trackGroup: ReadonlySet<string>
}

const entriesOf = (map: unknown) => (map && typeof map === 'object' ? Object.entries(map) : [])

/** Whatever is stored that isn't a filter counts as none. */
export function readFilter(stored: unknown): HistoryFilter {
  const members = new Map(entriesOf(stored))
  const chosen = (name: keyof HistoryFilter) =>
    new Set(entriesOf(members.get(name)).flatMap(([key, on]) => (on ? [key] : [])))
  return { trackSpecial: chosen('trackSpecial'), trackGroup: chosen('trackGroup') }
}

/** As in `{ trackGroup: { SLEEP: true } }`; null when nothing is chosen. */
export function toStoredFilter(filter: HistoryFilter): object | null {
  const members = (['trackSpecial', 'trackGroup'] as const)
    .filter((name) => filter[name].size > 0)
    .map((name) => [name, Object.fromEntries([...filter[name]].map((key) => [key, true]))])
  return members.length > 0 ? Object.fromEntries(members) : null
}

export type MatchTrackInfo = (info: { track: Track }) => boolean

/** What the filter means for a profile: a group that the profile doesn't record is neither applied nor counted. */
export function applyFilter(
  { trackGroup, trackSpecial }: HistoryFilter,
  enabled: { trackGroupKeyz: readonly TrackGroupKey[]; trackTypeKeyz: readonly TrackTypeKey[] },
): { filterCount: number; matchTrackInfo: MatchTrackInfo } {
  const groupz = enabled.trackGroupKeyz.filter((key) => trackGroup.has(key))
  const allowed = new Set(
    enabled.trackTypeKeyz.filter((key) => groupz.length === 0 || groupz.includes(TrackType.byKey[key].trackGroupKey)),
  )
  const specialz = (['note', 'photo'] as const).filter((key) => trackSpecial.has(key))
  return {
    filterCount: groupz.length + specialz.length,
    matchTrackInfo: ({ track }) =>
      allowed.has(track.trackTypeKey) && (specialz.length === 0 || specialz.some((key) => isPresent(track[key]))),
  }
}
