/** Reads and writes stored records of every kind, by the track type that each belongs to. */
import { TrackType } from './TrackType'
import type { TrackTypeItem } from './trackTypeBase'
import type { Track, TrackDbObj, TrackForm } from './types'

/** The record in its in-memory form; null when no track type reads it, and the caller skips it. */
export function fromDbObj(dbObj: TrackDbObj, key: string): Track | null {
  return typeOf(dbObj)?.fromDbObj(dbObj, key) ?? null
}

export function toDbObj(track: TrackForm): TrackDbObj | null {
  return TrackType.byKey[track.trackTypeKey]?.toDbObj(track) ?? null
}

/** Fields of the record's type that belong together. */
export function fieldGroups(track: Partial<Track> | null | undefined): TrackTypeItem['fieldGroups'] {
  return TrackType.byKey[track?.trackTypeKey ?? '']?.fieldGroups ?? []
}

/** By stored `type`, in catalogue order. */
const candidates = new Map<string, TrackTypeItem[]>()
for (const item of TrackType.all) for (const type of item.dbObjTypez) candidates.set(type, [...(candidates.get(type) ?? []), item])

function typeOf(dbObj: TrackDbObj): TrackTypeItem | undefined {
  const items = candidates.get(dbObj.type ?? '') ?? []
  return items.length === 1 && items[0]?.key === dbObj.type ? items[0] : items.find((item) => item.matchDbObj(dbObj))
}
