import type { Track, TrackForm } from '~/commons/types'
import { layers } from '~/static'
import type { Ui } from '~/ui/uiConfig'
import { Routine } from '../enum/routine'
import { CountByName, routineNames } from '../shared/countByName'
import type { TrackTypeBase } from '../trackTypeBase'
import type { DetailOptions, DetailRecord, ImageLayer, ImagePropsOptions, SectionHeader } from '../types'
import type { WatchFieldSpec, WatchFields } from '../watchSupport'

export function toRoutineTrackTypeItem({ PerChild, TrackTypeItem, WatchSupport }: TrackTypeBase) {
  const Counted = CountByName(PerChild(TrackTypeItem), 'routineCountByName', routineNames)
  return class RoutineTrackTypeItem extends WatchSupport(Counted) {
    readonly Routine = Routine
    override label = 'Routine'
    override labelConfig = 'Routines'
    override labelOnboard = 'Routines'
    override readonly colorKey = 'lilac'
    override readonly colorIconBg = 'lilacIcon'
    override readonly nav = '/activity/routine'
    override historyTimelineMinSmall = true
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

    override toDetail(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): DetailRecord {
      return { ...super.toDetail(track, nowDt, ui, options), detail: track.routineName }
    }

    override toSectionHeader(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): SectionHeader {
      return { ...super.toSectionHeader(track, nowDt, ui, options), trailing: track.routineName || 'Last Routine' }
    }

    override watchConfig(spec: WatchFieldSpec): WatchFields {
      return { ...super.watchConfig(spec), routineName: spec.plain }
    }
  }
}
