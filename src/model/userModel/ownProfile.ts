import type { ListedChild } from '~/model/childType'

/** The user's own postpartum profile, switched on or off. */
export const findOwnProfile = (childz: readonly ListedChild[], familySelfKey: string | null): ListedChild | undefined =>
  childz.find(({ childTypeKey, familyKey }) => childTypeKey === 'PARENT' && familyKey === familySelfKey)
