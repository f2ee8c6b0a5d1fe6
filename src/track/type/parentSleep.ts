import { layers } from '~/static'
import { HOUR } from '~/util/date'
import { SpanTimer } from '../shared/spanTimer'
import type { TrackTypeBase } from '../trackTypeBase'

export function toParentSleepTrackTypeItem({ PerChild, TrackTypeItem, WatchSupport }: TrackTypeBase) {
  return class ParentSleepTrackTypeItem extends SpanTimer(WatchSupport(PerChild(TrackTypeItem))) {
    override readonly colorKey = 'cornflower'
    override readonly colorIconBg = 'lilacIcon'
    override readonly nav = '/parent/activity/sleep'
    override summaryField = 'parentSleepDuration' as const
    override unstoppedTimerDuration = 18 * HOUR
    override icons = layers('section/sectionicon_parentsleep')

    constructor() {
      super('PARENT_SLEEP', { childTypeKey: 'PARENT' })
    }
  }
}
