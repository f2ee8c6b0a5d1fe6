/*
 * Builds the press handlers for a list of records: one opens the editor that suits the record's
 * type, the other its photo.
 */
import { useMemo } from 'react'
import type { Track } from '~/commons/types'
import { useNavigation } from '~/navigation'
import type { AnyEditorParams, ProfileParams } from '~/navigation/params'
import { openTarget } from '~/navigation/target'
import { TrackType, type TrackTypeItem } from '~/track/TrackType'

export interface TrackLinks {
  openEditor(track: Track): void
  openPhoto(track: Track): void
}

/** Where the rows of a profile's list lead. A record of the whole family, such as pumping, opens as that profile's. */
export function useTrackLinks(
  { childKey, familyKey }: ProfileParams,
  { passBeginDtOnSave }: Pick<AnyEditorParams, 'passBeginDtOnSave'> = {},
): TrackLinks {
  const navigation = useNavigation()
  // Depends on the single keys, not on the params object, so a caller may pass a fresh object on
  // each render and still get the same handlers, which spares the memoized rows a redraw.
  return useMemo(() => {
    const toParams = (track: Track) => ({ childKey: track.childKey ?? childKey, familyKey, trackKey: track.key })
    return {
      openEditor(track) {
        const trackType: TrackTypeItem = TrackType.byKey[track.trackTypeKey]
        // The record's type picks the target, whereas photos of all types share one route.
        openTarget(navigation, trackType.getNavTarget({ ...toParams(track), passBeginDtOnSave, track }))
      },
      openPhoto: (track) => navigation.navigate('/activity/photo', toParams(track)),
    }
  }, [childKey, familyKey, navigation, passBeginDtOnSave])
}
