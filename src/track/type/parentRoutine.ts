import { layers } from '~/static'
import { RoutineEntry } from '../shared/routine'
import type { TrackTypeBase } from '../trackTypeBase'

export function toParentRoutineTrackTypeItem({ PerChild, TrackTypeItem, WatchSupport }: TrackTypeBase) {
  return class ParentRoutineTrackTypeItem extends RoutineEntry(
    WatchSupport(PerChild(TrackTypeItem)),
    'parentRoutineCountByName',
  ) {
    override readonly colorKey = 'dandelion'
    override readonly colorIconBg = 'dandelionIcon'
    override readonly nav = '/parent/activity/routine'
    override icons = layers('section/sectionicon_parentroutine')

    constructor() {
      super('PARENT_ROUTINE', { childTypeKey: 'PARENT' })
    }
  }
}
