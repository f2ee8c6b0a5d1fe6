import type { ListedChild } from '~/model/childType'

export interface ListedFamily {
  key: string
  name: string
  childCount: number
}

/** The families that have a baby, in the order of their first one. */
export function toListedFamilyz(
  childz: readonly Pick<ListedChild, 'childTypeKey' | 'familyKey' | 'familyName'>[],
): ListedFamily[] {
  const byKey = new Map<string, ListedFamily>()
  for (const { childTypeKey, familyKey: key, familyName: name } of childz)
    if (childTypeKey === 'CHILD') byKey.set(key, { key, name, childCount: (byKey.get(key)?.childCount ?? 0) + 1 })
  return [...byKey.values()]
}
