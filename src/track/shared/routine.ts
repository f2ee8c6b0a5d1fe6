import type { Track } from '~/commons/types'
import type { Ui } from '~/ui/uiConfig'
import type { TrackTypeBase } from '../trackTypeBase'
import type { DetailOptions, DetailRecord } from '../types'
import type { WatchFieldSpec, WatchFields } from '../watchSupport'
import { CountByName } from './countByName'

/** Something done day by day, of the baby or of the parent. */
export function RoutineEntry(
  Base: TrackTypeBase['TrackTypeItem'],
  countField: 'routineCountByName' | 'parentRoutineCountByName',
) {
  abstract class RoutineEntryItem extends CountByName(Base, countField, ({ routineName }) =>
    routineName ? [routineName] : [],
  ) {
    override label = 'Routine'
    override labelConfig = 'Routines'
    override labelOnboard = 'Routines'
    override historyTimelineMinSmall = true

    override toDetail(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): DetailRecord {
      return { ...super.toDetail(track, nowDt, ui, options), detail: track.routineName }
    }

    override watchConfig(spec: WatchFieldSpec): WatchFields {
      return { ...super.watchConfig(spec), routineName: spec.plain }
    }
  }
  return RoutineEntryItem
}
