import { familyInviteCreate, familyInviteDelete } from '~/client/cloudfn'
import { snapVals } from '~/model/util'
import { Model } from '~/model/util/observable'
import type { Auth, Database, DataSnapshot, Mailed } from '~/platform'
import { email as emailValidator, name as nameValidator } from '~/ui/validate'
import { safeKey } from '~/util/dbKey'
import { FormError } from '~/util/formError'

/** An invitation that waits for an answer, as the back end writes it. */
export interface FamilyInvite {
  key: string
  email?: string
  name?: string
  [field: string]: unknown
}

export class FamilyInvitezModel extends Model<FamilyInvite[]> {
  readonly familyKey: string
  private readonly auth: Auth

  constructor(auth: Auth, database: Database, familyKey: string, userKey: string) {
    super(database.ref(`familyz/${safeKey(familyKey)}/familyInvitez`))
    safeKey(userKey)
    this.auth = auth
    this.familyKey = familyKey
    this.dbQuery.keepSynced(true)
  }

  /** The invitation shows in the value once the back end has written it. */
  async create({
    email,
    name,
  }: {
    email: string | null | undefined
    name: string | null | undefined
  }): Promise<Mailed> {
    const errors = { email: emailValidator.validate(email), name: nameValidator.validate(name) }
    if (errors.email || errors.name) throw new FormError(errors)
    const address = emailValidator.norm(email)
    const ownAddress = this.auth.currentUser?.email
    if (ownAddress && emailValidator.norm(ownAddress) === address) throw new FormError({ email: 'inviteSelf' })
    return (await familyInviteCreate(address, this.familyKey, nameValidator.norm(name))) ?? { sendsMail: true }
  }

  async delete(familyInviteKey: string): Promise<void> {
    await familyInviteDelete(familyInviteKey, this.familyKey)
  }

  protected override toValue(snapshot: DataSnapshot): FamilyInvite[] {
    return snapVals(snapshot, 'key') as FamilyInvite[]
  }
}
