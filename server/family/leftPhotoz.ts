import { pushKey } from '../../src/util/dbKey'
import { type Branch, isBranch, type MaybeValue } from '../../src/util/treeValue'
import type { Store } from './store'

/**
 * The photos that a profile's entries showed once. The files stay for a while, since somebody's later change may bring an entry back,
 * and go at once when the profile is erased.
 */
const pathOf = (familyKey: string, childKey: string): string => `familyz/${familyKey}/leftPhotoz/${childKey}`

export function noteLeftPhoto({ tree }: Store, familyKey: string, before: Branch, after: Branch): void {
  const uri = photoOf(before)
  if (uri && uri !== photoOf(after) && typeof before.childKey === 'string')
    tree.update({ [`${pathOf(familyKey, before.childKey)}/${pushKey()}`]: uri })
}

/** Gives them, and forgets them. */
export function takeLeftPhotoz({ tree }: Store, familyKey: string, childKey: string): string[] {
  const left = tree.get(pathOf(familyKey, childKey))
  if (left !== null) tree.update({ [pathOf(familyKey, childKey)]: null })
  return isBranch(left) ? Object.values(left).map(String) : []
}

export const photoOf = ({ photo }: Branch): MaybeValue =>
  isBranch(photo) && typeof photo.uri === 'string' ? photo.uri : null
