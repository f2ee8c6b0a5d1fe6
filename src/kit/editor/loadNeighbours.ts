import type { NextPrevTrack } from '~/model/familyModel/trackModel/NextPrevTrackModel'
import type { OpenEditor } from './EditorSupport'

/** The entries of the same kind just before and after the open one; a new entry comes after all others. */
export const loadNeighbours = ({ cm, trackKey, trackTypeKey }: OpenEditor<unknown>): Promise<NextPrevTrack> =>
  (trackKey ? cm.track(trackKey) : cm).nextPrevTrack(trackTypeKey).get()
