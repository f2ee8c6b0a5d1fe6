/** The kinds of feeding, which are all stored as "FEED". Those of solid food have a file of their own. */
import { isPresent } from '~/util/maybe'
import { bottleFieldGroup, bottleFields, totalVolume } from '../bottle'
import { breastFieldGroups, breastTimers, breastFields as sideFields } from '../breast'
import { isSet } from '../codec'
import { all, type FieldGroups, type Fields, text } from '../fields'
import { stopped } from '../stop'
import type { LoosePart, TrackTypeBase } from '../trackTypeBase'
import type { FeedTypeKey, Track, TrackDbObj, TrackForm } from '../types'

/** `isOld` tells it by its fields among records from before there was a `feedType`. */
export const feedType =
  (
    feedTypeKey: FeedTypeKey,
    fields: Fields,
    fieldGroups: FieldGroups = [],
    loosePartz: readonly LoosePart[] = [],
    isOld: (dbObj: TrackDbObj) => boolean = () => false,
  ) =>
  ({ FeedType, PerChild, TrackTypeItem }: TrackTypeBase) =>
    class extends FeedType(PerChild(TrackTypeItem)) {
      override readonly fieldGroups = fieldGroups
      override readonly loosePartz = loosePartz
      constructor() {
        super(`FEED.${feedTypeKey}`, { feedTypeKey })
      }
      override fromDbObj(dbObj: TrackDbObj, key: string): Track {
        return { ...super.fromDbObj(dbObj, key), ...fields.fromDbObj(dbObj) }
      }
      override toDbObj(track: TrackForm): TrackDbObj {
        return { ...super.toDbObj(track), ...fields.toDbObj(track) }
      }
      override matchDbObj(dbObj: TrackDbObj): boolean {
        return super.matchDbObj(dbObj) && (dbObj.feedType ? this.matchFeedType(dbObj) : isOld(dbObj))
      }
    }

const breastFields = all(sideFields, stopped)
const isOldBreastfeed = (dbObj: TrackDbObj) =>
  [dbObj.breastLeftBeginDt, dbObj.breastRightBeginDt, dbObj.breastLeftDuration, dbObj.breastRightDuration].some(isSet)
const isOldBottle = (dbObj: TrackDbObj) => isPresent(dbObj.bottleVolume)

/** With the sum of what was in the bottle. */
const withTotal = (toItem: ReturnType<typeof feedType>) => (base: TrackTypeBase) =>
  class extends toItem(base) {
    readonly totalVolume = totalVolume
  }

export const toFeedBreastTrackTypeItem = feedType(
  'BREAST',
  breastFields,
  breastFieldGroups,
  [breastTimers],
  isOldBreastfeed,
)
export const toFeedBottleTrackTypeItem = withTotal(
  feedType('BOTTLE', bottleFields, [bottleFieldGroup], [], isOldBottle),
)
/** A breastfeed and a bottle given together. */
export const toFeedComboTrackTypeItem = withTotal(
  feedType(
    'COMBO',
    all(text('comboType'), breastFields, bottleFields),
    [bottleFieldGroup, ...breastFieldGroups],
    [breastTimers],
    (dbObj) => isOldBreastfeed(dbObj) || isOldBottle(dbObj),
  ),
)
