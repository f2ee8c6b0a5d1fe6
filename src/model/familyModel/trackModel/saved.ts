import { error as logError } from '~/client/log'
import type { TrackDbObj, TrackTypeKey } from '~/commons/types'

/** A record that was just saved on this device. */
export interface SavedTrack {
  familyKey: string
  childKey: string
  trackKey: string
  trackTypeKey: TrackTypeKey
  track: TrackDbObj
  /** The user confirmed the save, so what showed a running timer may end. */
  endIfStopped: boolean | undefined
}
type SavedHandler = (saved: SavedTrack) => unknown

const handlerz = new Set<SavedHandler>()

/** For what shows a running timer outside the app: the lock screen lies above the data layer, which can't call it by name. */
export function onTrackSaved(handler: SavedHandler): () => void {
  handlerz.add(handler)
  return () => handlerz.delete(handler)
}

/** Nobody waits for it, and no save fails because of it. */
export function tellTrackSaved(saved: SavedTrack): void {
  for (const handler of handlerz) Promise.resolve(saved).then(handler).catch(logError)
}
