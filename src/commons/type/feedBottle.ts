import { bottleFieldGroup, bottleFields, totalVolume } from '../bottle'
import type { TrackTypeBase } from '../trackTypeBase'
import type { Track, TrackDbObj, TrackForm } from '../types'

export function toFeedBottleTrackTypeItem({ FeedType, PerChild, TrackTypeItem }: TrackTypeBase) {
  return class FeedBottleTrackTypeItem extends FeedType(PerChild(TrackTypeItem)) {
    override readonly fieldGroups = [bottleFieldGroup]
    readonly totalVolume = totalVolume

    constructor() {
      super('FEED.BOTTLE', { feedTypeKey: 'BOTTLE' })
    }
    override fromDbObj(dbObj: TrackDbObj, key: string): Track {
      return { ...super.fromDbObj(dbObj, key), ...bottleFields.fromDbObj(dbObj) }
    }
    override toDbObj(track: TrackForm): TrackDbObj {
      return { ...super.toDbObj(track), ...bottleFields.toDbObj(track) }
    }
    override matchDbObj(dbObj: TrackDbObj): boolean {
      return super.matchDbObj(dbObj) && (this.matchFeedType(dbObj) || (!dbObj.feedType && isOldBottle(dbObj)))
    }
  }
}

/** Records from before there was a `feedType` are told apart by their fields. */
export const isOldBottle = (dbObj: TrackDbObj): boolean => (dbObj.bottleVolume ?? null) !== null
