import type { Track, TrackForm } from '~/commons/types'
import { layers } from '~/static'
import type { Ui } from '~/ui/uiConfig'
import { Routine } from '../enum/routine'
import { RoutineEntry } from '../shared/routine'
import type { TrackTypeBase } from '../trackTypeBase'
import type { DetailOptions, DetailRecord, ImageLayer, ImagePropsOptions, SectionHeader } from '../types'

export function toRoutineTrackTypeItem({ PerChild, TrackTypeItem, WatchSupport }: TrackTypeBase) {
  return class RoutineTrackTypeItem extends RoutineEntry(WatchSupport(PerChild(TrackTypeItem)), 'routineCountByName') {
    readonly Routine = Routine
    override readonly colorKey = 'lilac'
    override readonly colorIconBg = 'lilacIcon'
    override readonly nav = '/activity/routine'
    override icons = layers('section/sectionicon_routine')

    constructor() {
      super('ROUTINE')
    }

    /** The picture of a built-in routine; a family's own routines share the section's. */
    getImageProps_track(track: TrackForm, ui: Ui, options?: ImagePropsOptions): ImageLayer[] {
      return this.getImageProps(ui, options, Routine.byKey[track.routineName ?? ''])
    }

    override toDetailBase(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): DetailRecord {
      const detail = super.toDetailBase(track, nowDt, ui, options)
      return {
        ...detail,
        getImageProps: detail.getImageProps && ((ui, options) => this.getImageProps_track(track, ui, options)),
      }
    }

    override toSectionHeader(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): SectionHeader {
      return { ...super.toSectionHeader(track, nowDt, ui, options), trailing: track.routineName || 'Last Routine' }
    }
  }
}
