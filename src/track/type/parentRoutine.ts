import type { Track } from '~/commons/types'
import { layers } from '~/static'
import type { Ui } from '~/ui/uiConfig'
import { countItemz, countNames } from '../shared/countByName'
import type { TrackTypeBase } from '../trackTypeBase'
import type { DetailOptions, DetailRecord, SummaryItem, TrackTypeSummary } from '../types'
import type { WatchFieldSpec, WatchFields } from '../watchSupport'

export function toParentRoutineTrackTypeItem({ PerChild, TrackTypeItem, WatchSupport }: TrackTypeBase) {
  return class ParentRoutineTrackTypeItem extends WatchSupport(PerChild(TrackTypeItem)) {
    override label = 'Routine'
    override labelConfig = 'Routines'
    override labelOnboard = 'Routines'
    override readonly colorKey = 'dandelion'
    override readonly colorIconBg = 'dandelionIcon'
    override readonly nav = '/parent/activity/routine'
    override historyTimelineMinSmall = true
    override icons = layers('section/sectionicon_parentroutine')

    constructor() {
      super('PARENT_ROUTINE', { childTypeKey: 'PARENT' })
    }

    override toDetail(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): DetailRecord {
      return { ...super.toDetail(track, nowDt, ui, options), detail: track.routineName }
    }

    override reduceSummary(summary: TrackTypeSummary = {}, track: Track): TrackTypeSummary {
      summary.parentRoutineCountByName = countNames(
        summary.parentRoutineCountByName,
        track.routineName ? [track.routineName] : [],
      )
      return summary
    }

    override extractSummaryItemz(summary: TrackTypeSummary | undefined, ui: Ui): SummaryItem[] {
      return countItemz(summary?.parentRoutineCountByName, ui)
    }

    override watchConfig(spec: WatchFieldSpec): WatchFields {
      return { ...super.watchConfig(spec), routineName: spec.plain }
    }
  }
}
