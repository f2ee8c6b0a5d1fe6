import type { Track, TrackForm } from '~/commons/types'
import { layers } from '~/static'
import type { Ui } from '~/ui/uiConfig'
import { Routine } from '../enum/routine'
import { countItemz, countNames } from '../shared/countByName'
import type { TrackTypeBase } from '../trackTypeBase'
import type {
  DetailOptions,
  DetailRecord,
  ImageLayer,
  ImagePropsOptions,
  SectionHeader,
  SummaryItem,
  TrackTypeSummary,
} from '../types'
import type { WatchFieldSpec, WatchFields } from '../watchSupport'

export function toRoutineTrackTypeItem({ PerChild, TrackTypeItem, WatchSupport }: TrackTypeBase) {
  return class RoutineTrackTypeItem extends WatchSupport(PerChild(TrackTypeItem)) {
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

    override reduceSummary(summary: TrackTypeSummary = {}, track: Track): TrackTypeSummary {
      summary.routineCountByName = countNames(summary.routineCountByName, track.routineName ? [track.routineName] : [])
      return summary
    }

    override extractSummaryItemz(summary: TrackTypeSummary | undefined, ui: Ui): SummaryItem[] {
      return countItemz(summary?.routineCountByName, ui)
    }

    override watchConfig(spec: WatchFieldSpec): WatchFields {
      return { ...super.watchConfig(spec), routineName: spec.plain }
    }
  }
}
