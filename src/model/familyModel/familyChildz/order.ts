import type { Child, ListedChild } from '~/model/childType'
import { nameSeries } from '~/util/format'
import { sortBy } from '~/util/list'

type Named = Pick<Child, 'key' | 'name' | 'birthDate'>

/** The eldest first; profiles without a birth date come last. */
export const sortChildz = <C extends Named>(childz: readonly C[]): C[] =>
  sortBy(childz, ({ birthDate, name, key }) => [birthDate, name, key])

/** "Ann, Bo & Cy". */
export const toFamilyName = (childz: readonly Named[]): string =>
  nameSeries(
    sortChildz(childz).map(({ name }) => name),
    '&',
  ) || 'Family'

/** The profiles of one family as a list; name and places count all of them, so do this before any is left out. */
export function toListedChildz(childz: readonly Child[], familyKey: string): ListedChild[] {
  const sorted = sortChildz(childz)
  const familyName = toFamilyName(sorted)
  return sorted.map((child, index) => ({ ...child, familyKey, familyName, index }))
}
