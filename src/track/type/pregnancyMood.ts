import type { TrackTypeBase } from '../trackTypeBase'
import { toParentMoodTrackTypeItem } from './parentMood'

export function toPregnancyMoodTrackTypeItem(base: TrackTypeBase) {
  return class PregnancyMoodTrackTypeItem extends toParentMoodTrackTypeItem(base) {
    override readonly colorKey = 'softGreenIcon'
    override readonly nav = '/pregnancy/activity/mood'

    constructor() {
      super('PREGNANCY_MOOD', { childTypeKey: 'PREGNANCY' })
    }
  }
}
