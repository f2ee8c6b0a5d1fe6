/** What deleting the account will do, and doing it. */
import { FamilyModel } from '~/model/familyModel/FamilyModel'
import type { TrackInfo } from '~/model/familyModel/read/trackInfo'
import type { UserModel } from '~/model/userModel/UserModel'
import { FormError } from '~/util/formError'

export type Consequence = { key: string } & (
  | { kind: 'deleteFamily'; familyName: string; trackInfo: TrackInfo; userNamez: string[] }
  | { kind: 'leaveFamily'; familyName: string }
  | { kind: 'logOut' }
)

export interface DeleteForm {
  /** By the keys of the consequences. */
  confirm: ReadonlySet<string> | null
  password: string
}

/** The user's own families, then those of others, then the log-out. */
export async function loadConsequencez(user: UserModel): Promise<Consequence[]> {
  const ofFamilyz = await user.mapFamilyModelz(toConsequence)
  return [
    ...ofFamilyz.filter(({ kind }) => kind === 'deleteFamily'),
    ...ofFamilyz.filter(({ kind }) => kind === 'leaveFamily'),
    { key: 'logOut', kind: 'logOut' },
  ]
}

async function toConsequence(family: FamilyModel): Promise<Consequence> {
  const { familyKey: key, userKey } = family
  const [childz, trackInfo, ownerUserKey, userz] = await Promise.all([
    family.familyChildz().get(),
    family.trackInfo().get(),
    family.familyOwnerUserKey().get(),
    family.familyUserz().get(),
  ])
  const familyName = FamilyModel.toFamilyName(childz)
  if (ownerUserKey !== userKey) return { key, kind: 'leaveFamily', familyName }
  const userNamez = userz.filter((other) => other.key !== userKey).map(({ name }) => name || 'Caregiver')
  return { key, kind: 'deleteFamily', familyName, trackInfo, userNamez }
}

/** Each step only after the one before: all is ticked, the password is right, the back end says that it is done. */
export async function deleteAccount(
  { confirm, password }: DeleteForm,
  consequencez: readonly Consequence[],
  user: Pick<UserModel, 'delete' | 'email'>,
  authHelper: { reauthenticate(email: string, password: string): Promise<unknown> },
): Promise<void> {
  if (!consequencez.every(({ key }) => confirm?.has(key))) throw new FormError({ form: 'unconfirmed' })
  await authHelper.reauthenticate(user.email ?? '', password)
  const answer = await user.delete()
  if (answer?.deleted !== true) throw new FormError({ form: 'serverError' })
}
