/** What the lists show of a profile. */
import type { Track, TrackGroupKey, TrackTypeKey } from '~/commons/types'
import type { Child } from '~/model/childType'
import { TrackGroup } from '~/track/TrackGroup'
import { TrackType, type TrackTypeItem } from '~/track/TrackType'

/** The type that a route names, if the screen serves its group and the profile can have it: a link may name anything. */
export function toListedType(
  trackTypeKey: string | undefined,
  trackGroupKeyz: readonly TrackGroupKey[],
  { childTypeKey }: Pick<Child, 'childTypeKey'>,
): TrackTypeItem | undefined {
  const type = TrackType.byKey[trackTypeKey ?? '']
  return type && trackGroupKeyz.includes(type.trackGroupKey) && type.childTypeKey === childTypeKey ? type : undefined
}

/** The types of the shown one's group that are recorded, and itself even when it isn't. */
export const toOfferedKeyz = (shown: TrackTypeItem, enabledKeyz: readonly TrackTypeKey[]): TrackTypeKey[] =>
  TrackGroup.byKey[shown.trackGroupKey].trackTypeKeyz.filter((key) => key === shown.key || enabledKeyz.includes(key))

export const toEmptyLabel = ({ label, labelHistory }: TrackTypeItem): string => `No ${labelHistory ?? label}`

/** Newest first, from oldest first. The journal has a page of its own, and stays out of the notes. */
export function toNotePhotoRowz<T extends Pick<Track, 'trackTypeKey'>>(
  list: 'notes' | 'photos',
  trackz: readonly T[],
  enabledKeyz: readonly TrackTypeKey[],
): T[] {
  const isListed = (key: TrackTypeKey) => list === 'photos' || TrackType.byKey[key].includeInHistoryNoteList !== false
  const keyz = new Set(enabledKeyz.filter(isListed))
  return trackz.filter(({ trackTypeKey }) => keyz.has(trackTypeKey)).reverse()
}
