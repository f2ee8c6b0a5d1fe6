import type { Track } from '~/commons/types'
import { layers } from '~/static'
import type { Ui } from '~/ui/uiConfig'
import { CountByName, routineNames } from '../shared/countByName'
import type { TrackTypeBase } from '../trackTypeBase'
import type { DetailOptions, DetailRecord } from '../types'
import type { WatchFieldSpec, WatchFields } from '../watchSupport'

export function toParentRoutineTrackTypeItem({ PerChild, TrackTypeItem, WatchSupport }: TrackTypeBase) {
  const Counted = CountByName(PerChild(TrackTypeItem), 'parentRoutineCountByName', routineNames)
  return class ParentRoutineTrackTypeItem extends WatchSupport(Counted) {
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

    override watchConfig(spec: WatchFieldSpec): WatchFields {
      return { ...super.watchConfig(spec), routineName: spec.plain }
    }
  }
}
