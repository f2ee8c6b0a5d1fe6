import type { TrackTypeBase } from '../trackTypeBase'
import { toParentNoteTrackTypeItem } from './parentNote'

export function toPregnancyNoteTrackTypeItem(base: TrackTypeBase) {
  return class PregnancyNoteTrackTypeItem extends toParentNoteTrackTypeItem(base) {
    override readonly colorKey = 'dustyRoseIcon'
    override readonly nav = '/pregnancy/activity/note'

    constructor() {
      super('PREGNANCY_NOTE', { childTypeKey: 'PREGNANCY' })
    }
  }
}
