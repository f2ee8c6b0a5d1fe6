/** Reads and writes stored records of every kind, by the track type that each belongs to. */
import { util } from './codec'
import { dbObjTypeToTtKeyz } from './keyz'
import { TrackType } from './TrackType'
import type { TrackTypeItem } from './trackTypeBase'
import type { Track, TrackDbObj, TrackForm } from './types'

/** The record in its in-memory form; null when no track type reads it, and the caller skips it. */
export function fromDbObj(dbObj: TrackDbObj, key: string): Track | null {
  return typeOfStored(dbObj)?.fromDbObj(dbObj, key) ?? null
}

export function toDbObj(track: TrackForm): TrackDbObj | null {
  return TrackType.byKey[track.trackTypeKey]?.toDbObj(track) ?? null
}

export const typeOf = (track: Partial<Track>): TrackTypeItem | undefined => TrackType.byKey[track.trackTypeKey ?? '']

/** The first in catalogue order that reads the record. */
function typeOfStored(dbObj: TrackDbObj): TrackTypeItem | undefined {
  const keyz = dbObjTypeToTtKeyz(util.string.fromDbObj(dbObj.type) ?? '')
  const key = keyz?.find((key) => TrackType.byKey[key]?.matchDbObj(dbObj))
  return key && TrackType.byKey[key]
}
