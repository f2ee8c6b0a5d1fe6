/** The signed-in user's own records in the tree database. */
import { firebase } from '~/client/firebase'
import { named } from '~/client/log'
import { setCustomerPushToken } from '~/model/engagement/klaviyo'
import { Model } from '~/model/util/observable'
import { os } from '~/native/device'
import { type Database, type DataSnapshot, platform } from '~/platform'
import { now } from '~/util/clock'
import { DAY } from '~/util/date'
import { safeKey } from '~/util/dbKey'
import { isObject } from '~/util/value'
import { InstallationLastSeenIndexLocalModel } from './localConfigz'

const log = named('model/userModel')

export interface UserSelf {
  name?: string
  /** The country of the user's device, despite its name. */
  locale?: string
  disabledEmailNotifications?: boolean
  push?: { token: string; platform: string; vendor: string }
  /**
   * Whatever else the record holds comes through as stored; `toValue` checks only that it is an
   * object, not the types of its fields.
   */
  [other: string]: unknown
}

export class UserSelfModel extends Model<UserSelf> {
  readonly database: Database
  readonly userKey: string
  private readonly lastSeenIndex: InstallationLastSeenIndexLocalModel

  constructor(database: Database, userKey: string) {
    super(database.ref(`userz/${safeKey(userKey)}/_`))
    this.database = database
    this.userKey = userKey
    this.lastSeenIndex = new InstallationLastSeenIndexLocalModel(userKey)
  }

  protected override toValue(snapshot: DataSnapshot): UserSelf {
    const stored = snapshot.val()
    // A missing record reads as an empty object, so listeners needn't handle null.
    return isObject(stored) ? stored : {}
  }

  async updateLocale(): Promise<void> {
    try {
      const stored = await this.dbh.get()
      // Without a record there is nothing to amend; an update here would create one that holds
      // just the locale.
      if (!isObject(stored)) return
      const locale = platform.host.country()
      // An unknown country leaves the stored one alone, and an unchanged one costs no write.
      if (locale && stored.locale !== locale) await this.dbh.update({ locale })
    } catch (error) {
      log.warn('UserSelfModel.setLocale failed to set user locale', error)
    }
  }

  update({ name }: { name: string }): Promise<void> {
    return this.dbh.update({ name })
  }

  disableEmailNotifications(disabledEmailNotifications: boolean): Promise<void> {
    return this.dbh.update({ disabledEmailNotifications })
  }

  async setPushToken(token: string): Promise<void> {
    const push = await this.dbh.get('push')
    if (isObject(push) && push.token === token) {
      log.debug('push token matches existing, skipping')
      return
    }
    // Comes before the database write: if it fails, the token isn't stored, so the next call
    // doesn't skip it as known and tries again.
    await setCustomerPushToken(token)
    await this.dbh.update({ push: { token, platform: os, vendor: os === 'ios' ? 'apns' : 'fcm' } })
  }

  /** Also tells, once a day, that this installation is still in use. */
  async setFCMToken(token: string): Promise<void> {
    const id = await firebase.installations.getId()
    const nowMs = now().getTime()
    const lastSeen = await this.lastSeenIndex.getItem(id)
    // An installation with no remembered time counts from 0 and is therefore stale. One last
    // reported on Monday at 08:00 is still fresh on Tuesday at 07:59 and stale from 08:00 on.
    const isStale = nowMs - (lastSeen ?? 0) >= DAY
    const stored = await this.dbh.get(`installations/${id}/fcmToken`)
    // Both must hold to skip: a new token is written even on the same day, then without touching
    // `lastSeen` or the index.
    if (stored === token && !isStale) {
      log.debug('fcm token matches existing and lastSeen index fresh, skipping')
      return
    }
    const { database, userKey } = this
    const at = `userz/${userKey}/_/installations/${id}`
    const index = (dt: number) => `installationLastSeen/${dt}/${userKey}/${id}`
    // A single update from the root, since the record and the index lie in different branches.
    // When stale, it also moves the index entry: the one under the remembered time is deleted and
    // one under `nowMs` added, so the two can't drift apart halfway.
    const write = database.ref().update({
      [`${at}/id`]: id,
      [`${at}/platform`]: os,
      [`${at}/updatedAt`]: database.SERVER_TIMESTAMP,
      [`${at}/fcmToken`]: token,
      ...(isStale && {
        [`${at}/lastSeen`]: nowMs,
        ...(typeof lastSeen === 'number' && { [index(lastSeen)]: null }),
        [index(nowMs)]: true,
      }),
    })
    // Not awaited, so the caller doesn't wait for the write, and a failure ends in the log.
    write.catch((error) => log.error('failed to write installation update', error))
    // Must be the very number used in the index path, because the next stale run builds from it
    // the path of the entry to delete. A mere token change leaves it as it is.
    if (isStale) await this.lastSeenIndex.setItem(id, nowMs)
  }
}

/** The family that holds the user's own profiles: postpartum and pregnancy. */
export class FamilySelfKeyModel extends Model<string | null> {
  constructor(database: Database, userKey: string) {
    super(database.ref(`userz/${safeKey(userKey)}/familySelfKey`))
  }

  protected override toValue(snapshot: DataSnapshot): string | null {
    const stored = snapshot.val()
    // Null also stands for a stored value that isn't a string. `toDefaultFamilyKey` then excludes
    // no family and takes the first key.
    return typeof stored === 'string' ? stored : null
  }
}

/** Where a baby goes when no family is named. Never the user's own: nobody could be invited to it there. */
export const toDefaultFamilyKey = (familyKeyz: readonly string[], familySelfKey: string | null): string | undefined =>
  familyKeyz.find((key) => key !== familySelfKey)
