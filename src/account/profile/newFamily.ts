import type { FamilyModel } from '~/model/familyModel/FamilyModel'
import { TrackTypeConfig } from '~/model/userConfigTrack'
import type { UserModel } from '~/model/userModel/UserModel'

/** Makes the family of that key, or goes on with it where an earlier attempt stopped. */
export async function createSharedFamily(user: UserModel, familyKey: string): Promise<FamilyModel> {
  const family = await user.createFamily(familyKey)
  await setDefaultConfig(family)
  return family
}

export const setDefaultConfig = (family: FamilyModel): Promise<void> =>
  family.familyUserConfig().update({ trackTypeConfig: TrackTypeConfig.withDefault([]) })
