import type { Track } from '~/commons/types'
import { TrackType } from '../TrackType'

/** A timer that counts. One that has reached its limit was forgotten: it must neither hide what is recorded after it nor keep a card. */
export function isRunning(track: Track, nowDt: Date): boolean {
  const type = TrackType.byKey[track.trackTypeKey]
  return type.isTimer(track) && !type.hasError?.(track, nowDt)
}
