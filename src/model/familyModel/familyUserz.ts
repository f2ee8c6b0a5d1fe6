/** The caregivers of a family. */
import { familyDetachUser } from '~/client/cloudfn'
import { BaseItemzModel, KeyzModel, Model } from '~/model/util/observable'
import type { Database, DataSnapshot } from '~/platform'
import { safeKey } from '~/util/dbKey'
import { isString } from '~/util/value'

/** A caregiver as the others see them. */
export interface FamilyUser {
  key: string
  name?: string
}

export class FamilyUserzModel extends BaseItemzModel<string, FamilyUser[]> {
  private readonly database: Database
  readonly familyKey: string

  constructor(database: Database, familyKey: string) {
    super(new KeyzModel(database.ref(`familyz/${familyKey}/userKeyz`)))
    this.database = database
    this.familyKey = familyKey
  }

  protected override itemModel(userKey: string): NameModel {
    return new NameModel(this.database.ref(`userz/${userKey}/_/name`))
  }
  protected override toValue(namez: ReadonlyMap<string, string>): FamilyUser[] {
    return [...namez].map(([key, name]) => (name ? { key, name } : { key }))
  }

  /** Removes another caregiver, or lets this one leave. */
  async detachUser(userKey: string): Promise<void> {
    await familyDetachUser(this.familyKey, userKey)
  }
}

/** No more of the user's record: its push tokens and devices are nobody else's business. */
class NameModel extends Model<string> {
  protected override toValue(snapshot: DataSnapshot): string {
    const name = snapshot.val()
    return isString(name) ? name : ''
  }

  /** One name that may not be read must not keep the others from the screen. */
  protected override handleCancel = (error: unknown): void => {
    this.logError(error, 'cancelled')
    this.enqueueEmitValue(() => '')
  }
}

/** Who created the family. */
export class FamilyOwnerUserKeyModel extends Model<string | null> {
  constructor(database: Database, familyKey: string) {
    super(database.ref(`familyz/${safeKey(familyKey)}/userKey`))
    this.dbQuery.keepSynced(true)
  }
}
