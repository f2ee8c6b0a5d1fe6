/** Profiles and records as the watch gets them, and its records as the app keeps them. */
import type { Track, TrackForm } from '~/commons/types'
import { childToDbObj, type ListedChild } from '~/model/childType'
import type { ChildLastTrackz } from '~/model/familyModel/read/lastTrack'
import { TrackType, type TrackTypeItem } from '~/track'
import { type WatchObj, watchFieldSpec } from '~/track/watchSupport'
import { type Dict, isObject, omit } from '~/util/value'

export function childToWatchObj(child: ListedChild): WatchObj {
  const { key, familyKey, familyName } = child
  return { key, familyKey, familyName, ...childToDbObj(child) }
}

/** By type and by group; only records, and only of the kinds that the watch shows. */
export const lastTrackzToWatchObj = (lastTrackz: ChildLastTrackz): Dict<WatchObj> =>
  Object.fromEntries(
    Object.entries(lastTrackz).flatMap(([key, value]) => {
      const watchObj = typeOf(value)?.toWatchObj?.(value as Track)
      return watchObj ? [[key, watchObj]] : []
    }),
  )

/** Nothing for a record of an unknown kind, or of one that the watch doesn't have. */
export const trackFromWatchObj = (watchObj: unknown): TrackForm | undefined =>
  isObject(watchObj) ? typeOf(watchObj)?.fromWatchObj?.(watchObj) : undefined

/** Every kind has these, and the watch need not send them back. */
const KEPT = ['beginDt', 'createUserKey', 'note', 'photo', 'tz']

/**
 * The stored record after an edit on the watch. It keeps what the watch knows nothing of. Of the fields that the watch edits,
 * one that it left out is gone: that is how it says that a timer has stopped.
 */
export function layOver(stored: Track, edited: TrackForm): TrackForm {
  const fields = Object.keys(typeOf(edited)?.watchConfig(watchFieldSpec) ?? {})
  const replaced = fields.filter((field) => !KEPT.includes(field))
  return { ...omit(stored, replaced), ...edited }
}

const typeOf = (track: unknown): TrackTypeItem | undefined =>
  isObject(track) && typeof track.trackTypeKey === 'string' ? TrackType.byKey[track.trackTypeKey] : undefined
