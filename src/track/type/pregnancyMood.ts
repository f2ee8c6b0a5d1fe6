import type { TrackTypeBase } from '../trackTypeBase'
import { toParentMoodTrackTypeItem } from './parentMood'

export function toPregnancyMoodTrackTypeItem(base: TrackTypeBase) {
  return class PregnancyMoodTrackTypeItem extends toParentMoodTrackTypeItem(base) {
    override colorKey = 'softGreenIcon'
    override nav = '/pregnancy/activity/mood'

    constructor() {
      super('PREGNANCY_MOOD', { childTypeKey: 'PREGNANCY' })
    }
  }
}
