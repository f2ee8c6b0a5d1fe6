import { familyDeleteChild } from '~/client/cloudfn'
import type { TrackForm, TrackTypeKey } from '~/commons/types'
import {
  type Child,
  type ChildDbObj,
  type ChildForm,
  childFromDbObj,
  childToDbObj,
  validateChild,
} from '~/model/childType'
import { TrackTrendModel } from '~/model/trend/bucket'
import { DbHelper, memo } from '~/model/util'
import { Model } from '~/model/util/observable'
import type { Database, DataSnapshot } from '~/platform'
import { beginOfDay, toDayIndex } from '~/util/date'
import { safeKey } from '~/util/dbKey'
import { FormError, hasError } from '~/util/formError'
import { isEqual, isObject } from '~/util/value'
import type { FamilyTrackzDao } from '../familyTrackzDao/FamilyTrackzDao'
import {
  TrackHistoryChunkModel,
  TrackHistoryNotezModel,
  TrackHistoryPhotozModel,
  TrackzByChildAndTypeModel,
  TrackzChunkModel,
} from '../read/history'
import { TrackPregnancyWeekActivityModel, TrackPregnancyWeekModel } from '../read/pregnancyWeek'
import { LastFormulaNameModel, RecentFeedBottleVolumezModel } from '../read/recent'
import { TrackSummaryDayModel, TrackSummaryModel } from '../read/summary'
import { ChildTrackInfoModel } from '../read/trackInfo'
import { getSimilarTrackType, NextPrevTrackModel, OverlapTrackModel, type TimerKeeper, TrackModel } from '../trackModel'
import type { FiledTypeKey } from '../trackModel/NextPrevTrackModel'
import { tellChildDeleting } from './deleting'

export { onChildDeleting } from './deleting'

/** One profile, live, and the way to everything that is recorded for it. Null once it is deleted. */
export class ChildModel extends Model<Child | null> {
  static readonly fromDbObj = childFromDbObj
  static readonly toDbObj = childToDbObj
  static readonly validate = validateChild

  static createKey(database: Database, familyKey: string): Promise<string> {
    return new DbHelper(database.ref(`familyz/${safeKey(familyKey)}/childz`)).push()
  }

  readonly database: Database
  readonly dbSync: FamilyTrackzDao
  readonly unstoppedTimerzModel: TimerKeeper
  readonly childKey: string
  readonly familyKey: string
  readonly userKey: string

  constructor(
    database: Database,
    dbSync: FamilyTrackzDao,
    unstoppedTimerzModel: TimerKeeper,
    childKey: string,
    familyKey: string,
    userKey: string,
  ) {
    super(database.ref(`familyz/${safeKey(familyKey)}/childz/${safeKey(childKey)}`))
    this.database = database
    this.dbSync = dbSync
    this.unstoppedTimerzModel = unstoppedTimerzModel
    this.childKey = childKey
    this.familyKey = familyKey
    this.userKey = safeKey(userKey)
  }

  // ---- changes

  createTrackKey(): string {
    return TrackModel.createKey(this.database, this.familyKey)
  }

  async createTrack(track: TrackForm, trackKey = this.createTrackKey()): Promise<TrackModel> {
    const { userKey } = this
    const trackModel = this.track(trackKey)
    await trackModel.update({ ...track, createUserKey: userKey, userKey }, { isNew: true })
    return trackModel
  }

  /** The back end removes the profile with its records; it leaves the lists when that arrives. */
  async delete(): Promise<void> {
    const { childKey, familyKey } = this
    await tellChildDeleting({ childKey, familyKey })
    await familyDeleteChild(childKey, familyKey)
  }

  /** With `before`, only what differs from it is checked and written: what another caregiver has changed meanwhile stays. */
  async update(child: ChildForm, before?: ChildForm): Promise<void> {
    const formError = validateChild(child, before)
    if (hasError(formError)) throw new FormError(formError)
    const known = new Map(before ? Object.entries(childToDbObj(before)) : [])
    const changez = Object.entries(childToDbObj(child)).filter(
      ([key, value]) => !known.has(key) || !isEqual(value, known.get(key)),
    )
    if (changez.length > 0) await this.dbh.update(Object.fromEntries(changez))
  }

  // ---- single records

  track(trackKey: string): TrackModel {
    return new TrackModel(this.database, this.dbSync, this.unstoppedTimerzModel, trackKey, ...this.keyz)
  }

  nextPrevTrack(trackTypeKey: FiledTypeKey): NextPrevTrackModel {
    const similar = trackTypeKey === 'MEDICAL.TEMPERATURE' ? null : this.getSimilarTrackType(trackTypeKey)
    const make = () => new NextPrevTrackModel(this.dbSync, trackTypeKey, null, ...this.keyz, similar)
    return memo(make, this, this.nextPrevTrack, trackTypeKey)
  }

  overlapTrack(beginDt: Date, endDt: Date, trackTypeKey: TrackTypeKey): OverlapTrackModel {
    return new OverlapTrackModel(this.dbSync, beginDt, endDt, trackTypeKey, null, ...this.keyz)
  }

  getSimilarTrackType(trackTypeKey: TrackTypeKey): TrackTypeKey | null {
    return getSimilarTrackType(trackTypeKey)
  }

  // ---- many records: one model for the same question

  lastFormulaName(): LastFormulaNameModel {
    return memo(() => new LastFormulaNameModel(this.dbSync, ...this.keyz), this, this.lastFormulaName)
  }

  recentFeedBottleVolumez(): RecentFeedBottleVolumezModel {
    return memo(() => new RecentFeedBottleVolumezModel(this.dbSync, ...this.keyz), this, this.recentFeedBottleVolumez)
  }

  trackHistoryByType(typeKeyOrKeys: TrackTypeKey | readonly TrackTypeKey[]): TrackzByChildAndTypeModel {
    const make = () => new TrackzByChildAndTypeModel(this.dbSync, typeKeyOrKeys, ...this.keyz)
    return memo(make, this, this.trackHistoryByType, `${typeKeyOrKeys}`)
  }

  trackHistoryChunk(dayIndex: number): TrackHistoryChunkModel {
    const chunk = TrackHistoryChunkModel.toChunkDayIndex(dayIndex)
    return memo(() => new TrackHistoryChunkModel(this.dbSync, chunk, ...this.keyz), this, this.trackHistoryChunk, chunk)
  }

  trackHistoryChunkForDate(date: Date): TrackHistoryChunkModel {
    return this.trackHistoryChunk(toDayIndex(date))
  }

  trackHistoryGrow(): TrackzByChildAndTypeModel {
    return this.trackHistoryByType('GROW')
  }

  trackHistoryNotez(): TrackHistoryNotezModel {
    return memo(() => new TrackHistoryNotezModel(this.dbSync, ...this.keyz), this, this.trackHistoryNotez)
  }

  trackHistoryPhotoz(): TrackHistoryPhotozModel {
    return memo(() => new TrackHistoryPhotozModel(this.dbSync, ...this.keyz), this, this.trackHistoryPhotoz)
  }

  trackInfo(): ChildTrackInfoModel {
    return memo(() => new ChildTrackInfoModel(this.dbSync, ...this.keyz), this, this.trackInfo)
  }

  trackPregnancyWeek(dueDate: Date, weekNum: number): TrackPregnancyWeekModel {
    const make = () => new TrackPregnancyWeekModel(this.dbSync, ...this.keyz, dueDate, weekNum)
    return memo(make, this, this.trackPregnancyWeek, dueDate.getTime(), weekNum)
  }

  trackPregnancyWeekActivity(dueDate: Date): TrackPregnancyWeekActivityModel {
    const make = () => new TrackPregnancyWeekActivityModel(this.dbSync, ...this.keyz, dueDate)
    return memo(make, this, this.trackPregnancyWeekActivity, dueDate.getTime())
  }

  /** The same model until the window moves on, which happens three times a day at most. */
  trackSummary(nowDt?: Date | null, nightBeginEnd?: Child['nightBeginEnd']): TrackSummaryModel {
    const minDt = TrackSummaryModel.minDt(nowDt, nightBeginEnd)
    return memo(() => new TrackSummaryModel(this.dbSync, minDt, ...this.keyz), this, this.trackSummary, minDt.getTime())
  }

  trackSummaryDay(): TrackSummaryDayModel {
    return memo(() => new TrackSummaryDayModel(this.dbSync, ...this.keyz), this, this.trackSummaryDay)
  }

  trackTrend(date: Date): TrackTrendModel {
    const day = beginOfDay(date)
    return memo(() => new TrackTrendModel(this.dbSync, day, ...this.keyz), this, this.trackTrend, day.getTime())
  }

  trackzChunkForDate(date: Date): TrackzChunkModel {
    const chunk = TrackHistoryChunkModel.toChunkDayIndex(toDayIndex(date))
    return memo(() => new TrackzChunkModel(this.dbSync, chunk, ...this.keyz), this, this.trackzChunkForDate, chunk)
  }

  protected override toValue(snapshot: DataSnapshot): Child | null {
    const stored = snapshot.val()
    return isObject(stored) ? childFromDbObj(stored as ChildDbObj, this.childKey) : null
  }

  private get keyz(): [childKey: string, familyKey: string, userKey: string] {
    return [this.childKey, this.familyKey, this.userKey]
  }
}
