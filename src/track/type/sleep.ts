import { layers } from '~/static'
import { HOUR } from '~/util/date'
import { SpanTimer } from '../shared/spanTimer'
import type { TrackTypeBase } from '../trackTypeBase'

export function toSleepTrackTypeItem({ PerChild, TrackTypeItem, WatchSupport }: TrackTypeBase) {
  return class SleepTrackTypeItem extends SpanTimer(WatchSupport(PerChild(TrackTypeItem))) {
    override readonly colorKey = 'softBlue'
    override readonly colorIconBg = 'softBlueIcon'
    override readonly timelineColorKey = 'sleep'
    override readonly nav = '/activity/sleep'
    override summaryField = 'sleepDuration' as const
    override unstoppedTimerDuration = 12 * HOUR
    override icons = layers('section/sectionicon_sleep')

    constructor() {
      super('SLEEP')
    }
  }
}
