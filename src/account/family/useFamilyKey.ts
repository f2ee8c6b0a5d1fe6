import { allOf, type Read, useFamilyKeyz, useFamilySelfKey } from '~/component/model'
import { toDefaultFamilyKey } from '~/model/userModel/userSelf'

export interface FamilyChoice {
  /** Absent: the user isn't in the named family, or has none that could stand in for an unnamed one. */
  familyKey: string | undefined
  /** The user's own family, which holds what nobody else may see. It takes neither babies nor caregivers. */
  isPrivate: boolean
  defaultFamilyKey: string | undefined
}

/** The family that a route names, or else the user's usual one. */
export function useFamilyKey(named?: string): Read<FamilyChoice> {
  const read = allOf(useFamilyKeyz(), useFamilySelfKey())
  if (!read.loaded) return { ...read, loaded: null }
  const { familyKeyz, familySelfKey } = read.loaded
  const defaultFamilyKey = toDefaultFamilyKey(familyKeyz, familySelfKey)
  const familyKey = named ? familyKeyz.find((key) => key === named) : defaultFamilyKey
  return { ...read, loaded: { defaultFamilyKey, familyKey, isPrivate: familyKey === familySelfKey } }
}
