import { breastFieldGroups, breastFields } from '../breast'
import { isSet } from '../codec'
import type { TrackTypeBase } from '../trackTypeBase'
import type { Track, TrackDbObj, TrackForm } from '../types'

export function toFeedBreastTrackTypeItem({ FeedType, PerChild, TrackTypeItem }: TrackTypeBase) {
  return class FeedBreastTrackTypeItem extends FeedType(PerChild(TrackTypeItem)) {
    override readonly fieldGroups = breastFieldGroups

    constructor() {
      super('FEED.BREAST', { feedTypeKey: 'BREAST' })
    }
    override fromDbObj(dbObj: TrackDbObj, key: string): Track {
      return { ...super.fromDbObj(dbObj, key), ...breastFields.fromDbObj(dbObj) }
    }
    override toDbObj(track: TrackForm): TrackDbObj {
      return { ...super.toDbObj(track), ...breastFields.toDbObj(track) }
    }
    override matchDbObj(dbObj: TrackDbObj): boolean {
      return super.matchDbObj(dbObj) && (this.matchFeedType(dbObj) || (!dbObj.feedType && isOldBreastfeed(dbObj)))
    }
  }
}

export const isOldBreastfeed = (dbObj: TrackDbObj): boolean =>
  [dbObj.breastLeftBeginDt, dbObj.breastRightBeginDt, dbObj.breastLeftDuration, dbObj.breastRightDuration].some(isSet)
