import { bottleFieldGroup, bottleFields, totalVolume } from '../bottle'
import { breastFieldGroups, breastFields } from '../breast'
import { all, text } from '../fields'
import type { TrackTypeBase } from '../trackTypeBase'
import type { Track, TrackDbObj, TrackForm } from '../types'
import { isOldBottle } from './feedBottle'
import { isOldBreastfeed } from './feedBreast'

const comboFields = all(text('comboType'), breastFields, bottleFields)

/** A breastfeed and a bottle given together. */
export function toFeedComboTrackTypeItem({ FeedType, PerChild, TrackTypeItem }: TrackTypeBase) {
  return class FeedComboTrackTypeItem extends FeedType(PerChild(TrackTypeItem)) {
    override readonly fieldGroups = [bottleFieldGroup, ...breastFieldGroups]
    readonly totalVolume = totalVolume

    constructor() {
      super('FEED.COMBO', { feedTypeKey: 'COMBO' })
    }
    override fromDbObj(dbObj: TrackDbObj, key: string): Track {
      return { ...super.fromDbObj(dbObj, key), ...comboFields.fromDbObj(dbObj) }
    }
    override toDbObj(track: TrackForm): TrackDbObj {
      return { ...super.toDbObj(track), ...comboFields.toDbObj(track) }
    }
    override matchDbObj(dbObj: TrackDbObj): boolean {
      return (
        super.matchDbObj(dbObj) &&
        (this.matchFeedType(dbObj) || (!dbObj.feedType && (isOldBreastfeed(dbObj) || isOldBottle(dbObj))))
      )
    }
  }
}
