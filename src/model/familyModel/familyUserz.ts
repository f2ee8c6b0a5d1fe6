/** The caregivers of a family. */
import { familyDetachUser } from '~/client/cloudfn'
import { ItemzModel, Model } from '~/model/util/observable'
import type { Database } from '~/platform'
import { safeKey } from '~/util/dbKey'

/** A caregiver as the others see them. */
export interface FamilyUser {
  key: string
  name?: string
  [field: string]: unknown
}

export class FamilyUserzModel extends ItemzModel<FamilyUser> {
  readonly familyKey: string

  constructor(database: Database, familyKey: string) {
    super(database.ref(`familyz/${familyKey}/userKeyz`), database.ref('userz'), '_')
    this.familyKey = familyKey
  }

  /** Removes another caregiver, or lets this one leave. */
  async detachUser(userKey: string): Promise<void> {
    await familyDetachUser(this.familyKey, userKey)
  }
}

/** Who created the family. */
export class FamilyOwnerUserKeyModel extends Model<string | null> {
  constructor(database: Database, familyKey: string) {
    super(database.ref(`familyz/${safeKey(familyKey)}/userKey`))
    this.dbQuery.keepSynced(true)
  }
}
