import { assert } from '~/util/assert'
import { isEqualDt } from '~/util/date'
import type { EnumItem } from '~/util/enum'
import type { Maybe } from '~/util/maybe'
import { toMidnightIn, toOwnMidnight } from '~/util/timeZone'
import { isFiniteNumber, util } from './codec'
import { isDatedByDay, toDbObjTypez, ttKeyToTgKey } from './keyz'
import type { FeedTypeKey, Track, TrackDbObj, TrackForm, TrackGroupKey, TrackTypeKey } from './types'

type Props = { feedTypeKey?: FeedTypeKey }

/** Fields that two people may change each for themselves, unless the outcome would be neither's: then they all come from the later one. */
export interface LoosePart {
  readonly names: readonly (keyof Track)[]
  /** Asked for a mixture. `clash` tells whether both have changed one of these fields, and not to the same. */
  isTorn(mixed: Partial<Track>, before: Partial<Track>, clash: (...names: (keyof Track)[]) => boolean): boolean
}

/**
 * The class that reads and writes the stored records of one track type, on the item base of the catalogue, and its
 * mixins. A type extends `fromDbObj` and `toDbObj` by its own fields. Each writes and reads a fixed set of fields,
 * null or undefined when absent, so that a form compares equal after a round trip.
 */
export function toTrackTypeBase(ItemBase: typeof EnumItem) {
  class TrackTypeItem extends ItemBase {
    declare readonly key: TrackTypeKey
    readonly trackGroupKey: TrackGroupKey
    readonly dbObjTypez: readonly string[]
    readonly isDatedByDay: boolean
    declare readonly feedTypeKey?: FeedTypeKey
    /**
     * Fields that belong together: when two caregivers change a record, a field that one of them has edited keeps the rest of its
     * group. An amount keeps its unit without being named here.
     */
    readonly fieldGroups: readonly (readonly (keyof Track)[])[] = []
    readonly loosePartz: readonly LoosePart[] = []

    constructor(key: TrackTypeKey, props?: Props) {
      super(key, props)
      this.trackGroupKey = ttKeyToTgKey(key)
      this.dbObjTypez = toDbObjTypez(key)
      this.isDatedByDay = isDatedByDay(key)
    }

    fromDbObj(dbObj: TrackDbObj, key: string): Track {
      const track: Track = {
        beginDt: beginDt(dbObj),
        createUserKey: util.string.fromDbObj(dbObj.createUserKey),
        key,
        note: util.string.fromDbObj(dbObj.note),
        photo: util.photo.fromDbObj(dbObj.photo),
        trackGroupKey: this.trackGroupKey,
        trackTypeKey: this.key,
        tz: util.string.fromDbObj(dbObj.tz),
        userKey: util.string.fromDbObj(dbObj.userKey),
      }
      return this.isDatedByDay ? withOwnDay(track) : track
    }

    toDbObj(track: TrackForm): TrackDbObj {
      const begin = util.dt.toDbObj(toStoredBeginDt(track))
      return {
        beginDt: begin,
        ...(track.createUserKey && { createUserKey: track.createUserKey }),
        ord: begin === null ? null : -begin,
        note: util.string.toDbObj(track.note),
        photo: util.photo.toDbObj(track.photo),
        type: this.key,
        tz: track.tz ?? null,
        userKey: track.userKey ?? null,
      }
    }

    /** Whether this type reads the stored record; asked when several types share its `type`. */
    matchDbObj(dbObj: TrackDbObj): boolean {
      return this.dbObjTypez.includes(dbObj.type ?? '')
    }
  }

  type TrackTypeClass = new (key: TrackTypeKey, props?: Props) => TrackTypeItem

  const assertTrackType = (Base: TrackTypeClass) =>
    assert(
      Base === TrackTypeItem || Base.prototype instanceof TrackTypeItem,
      'the class must derive from TrackTypeItem',
    )

  /** For records that belong to one profile. */
  function PerChild(Base: TrackTypeClass): TrackTypeClass {
    assertTrackType(Base)
    return class extends Base {
      override fromDbObj(dbObj: TrackDbObj, key: string): Track {
        return { ...super.fromDbObj(dbObj, key), childKey: util.string.fromDbObj(dbObj.childKey) }
      }
      override toDbObj(track: TrackForm): TrackDbObj {
        return { ...super.toDbObj(track), childKey: track.childKey ?? null }
      }
    }
  }

  /** For the four kinds of feeding, which are all stored as "FEED". */
  function FeedType(Base: TrackTypeClass) {
    assertTrackType(Base)
    return class extends Base {
      constructor(key: TrackTypeKey, props?: Props) {
        assert(props?.feedTypeKey, 'feedTypeKey is required')
        super(key, props)
      }
      override toDbObj(track: TrackForm): TrackDbObj {
        return { ...super.toDbObj(track), feedType: this.feedTypeKey, type: this.trackGroupKey }
      }
      matchFeedType(dbObj: TrackDbObj): boolean {
        return dbObj.feedType === this.feedTypeKey
      }
    }
  }

  return { TrackTypeItem: TrackTypeItem as TrackTypeClass, FeedType, PerChild }
}

export type TrackTypeBase = ReturnType<typeof toTrackTypeBase>
export type TrackTypeItem = InstanceType<TrackTypeBase['TrackTypeItem']>

/**
 * Every view orders and places records by their begin, so a damaged record without one is dated by its sort value, or
 * else to 1970: far from every view, instead of failing them.
 */
function beginDt({ beginDt, ord }: TrackDbObj): Date {
  return util.dt.fromDbObj(beginDt) ?? util.dt.fromDbObj(isFiniteNumber(ord) ? -ord : 0) ?? new Date(0)
}

/**
 * A day is stored as the instant at which it began in the record's time zone. Read as an instant, it would be the day before for
 * everybody further west. A zone that this device doesn't know leaves nothing better.
 */
function withOwnDay(track: Track): Track {
  const { beginDt, tz } = track
  track.beginDt = toOwnDay(beginDt, tz)
  if (!isEqualDt(toMidnight(track.beginDt, tz), beginDt)) track.storedBeginDt = beginDt
  return track
}

const toOwnDay = (storedDt: Date, tz: Maybe<string>): Date => (tz && toOwnMidnight(storedDt, tz)) || storedDt
const toMidnight = (ownDay: Date, tz: Maybe<string>): Date => (tz && toMidnightIn(tz, ownDay)) || ownDay

/** What is stored for `beginDt`. A day that wasn't changed keeps its instant, so that saving a record never moves it. */
export function toStoredBeginDt({ beginDt, storedBeginDt, trackTypeKey, tz }: TrackForm): Maybe<Date> {
  if (!beginDt || !isDatedByDay(trackTypeKey)) return beginDt
  return storedBeginDt && isEqualDt(toOwnDay(storedBeginDt, tz), beginDt) ? storedBeginDt : toMidnight(beginDt, tz)
}
