import { familyInviteDelete, familyInviteJoin } from '~/client/cloudfn'
import { type Child, childFromDbObj } from '~/model/childType'
import type { FamilyModel } from '~/model/familyModel/FamilyModel'
import { snapMap } from '~/model/util'
import { Model, type ModelEmitter } from '~/model/util/observable'
import type { Database, DataSnapshot } from '~/platform'
import { email as emailValidator } from '~/ui/validate'
import { toSafeKey } from '~/util/dbKey'
import { isObject, isString } from '~/util/value'
import type { UserSelf } from './userSelf'

/** A family that waits for the signed-in user. */
export interface FamilyInviteSelf {
  familyKey: string
  /** Who invited. */
  userKey: string
  user: UserSelf | null
  childz: Child[]
}

interface Owner {
  awaitFamily(familyKey: string, warm?: boolean): Promise<FamilyModel>
  childz(): ModelEmitter<readonly { readonly familyKey: string }[]>
}

/** The invitations for the address that the user signed in with. */
export class FamilyInvitezSelfModel extends Model<FamilyInviteSelf[]> {
  readonly database: Database
  readonly email: string
  readonly normEmail: string
  readonly userModel: Owner

  constructor(database: Database, email: string, userModel: Owner) {
    const normEmail = toSafeKey(emailValidator.norm(email))
    super(database.ref(`familyInvitez/${normEmail}`))
    // or an invitation that was just accepted would still be found in the local copy
    this.dbQuery.keepSynced(true)
    this.database = database
    this.email = email
    this.normEmail = normEmail
    this.userModel = userModel
  }

  /** Settles once the family's profiles are there for the screens. */
  async accept(familyKey: string): Promise<void> {
    await familyInviteJoin(familyKey)
    const family = await this.userModel.awaitFamily(familyKey, true)
    // a family may have no profile to wait for
    if ((await family.familyChildz().get()).length === 0) return
    await this.userModel.childz().awaitValue((childz) => childz.some((child) => child.familyKey === familyKey))
  }

  async delete(familyKey: string): Promise<void> {
    await familyInviteDelete(this.normEmail, familyKey)
  }

  protected override toValue(snapshot: DataSnapshot): Promise<FamilyInviteSelf[]> {
    const invitez = snapMap(snapshot, (child, { key }) => [key, String(child.val())] as const)
    return Promise.all(invitez.map(([familyKey, userKey]) => this.toInvite(familyKey, userKey)))
  }

  private async toInvite(familyKey: string, userKey: string): Promise<FamilyInviteSelf> {
    const [childz, userName] = await Promise.all([
      this.database.ref(`familyz/${familyKey}/childz`).once('value'),
      // no more of the record: its push tokens and devices are nobody else's business
      this.database.ref(`userz/${userKey}/_/name`).once('value'),
    ])
    const name = userName.val()
    return {
      familyKey,
      userKey,
      user: isString(name) ? { name } : null,
      childz: snapMap(childz, (child, { key }) => {
        const stored = child.val()
        return isObject(stored) ? childFromDbObj(stored, key) : null
      }).filter((child) => child !== null),
    }
  }
}
