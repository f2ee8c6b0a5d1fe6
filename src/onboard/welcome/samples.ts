/** The sample entries on the welcome slides, as the home screen would show them. */
import type { Track, TrackDbObj } from '~/commons/types'
import { TrackModel } from '~/model/familyModel/trackModel'
import { TrackGroup } from '~/track/TrackGroup'
import { TrackType } from '~/track/TrackType'
import type { GetImageProps, SectionHeader } from '~/track/types'
import type { Ui } from '~/ui/uiConfig'

/** Noon: no sample's time of day depends on the moment at which somebody looks. */
export const sampleNow = new Date(2000, 0, 1, 12)
export const mins = (minutes: number): number => minutes * 60_000
export const hrMins = (hours: number, minutes: number): number => hours * 3_600_000 + mins(minutes)

export interface TrackPreviewProps
  extends Pick<SectionHeader, 'trailing' | 'last' | 'lastTotal' | 'lastTotalLabel' | 'lastTotalUnit'> {
  getImageProps: GetImageProps
}

/** A record that can't be read gives no card. */
export function toTrackPreviewz(records: readonly TrackDbObj[], nowDt: Date, ui: Ui): TrackPreviewProps[] {
  return records.flatMap((record, index) => {
    const track = TrackModel.fromDbObj(record, `${index}`)
    return track ? [toTrackPreview(track, nowDt, ui)] : []
  })
}

function toTrackPreview(track: Track, nowDt: Date, ui: Ui): TrackPreviewProps {
  const { trackTypeKey } = track
  const { trackGroupKey } = TrackType.byKey[trackTypeKey]
  const section = TrackGroup.byKey[trackGroupKey].toSection(undefined, [trackTypeKey], nowDt, ui, {
    getFirstTrackFn: () => track,
  })
  const row = section.sectionType === 'rows' ? section.itemz?.[0] : undefined
  return row ? { getImageProps: section.getImageProps, ...row, last: row.detail, trailing: row.label } : section
}
