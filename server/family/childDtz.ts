import type { MaybeValue } from '../../src/util/treeValue'
import type { Store } from './store'

/** When a profile was last changed. It lies beside the profile, since the app refuses to export one with a field that it doesn't know. */
export const childDtPath = (familyKey: string, childKey: string): string => `familyz/${familyKey}/childDtz/${childKey}`

export function noteChildz({ now, tree }: Store, changes: Record<string, MaybeValue>): void {
  for (const path of Object.keys(changes)) {
    const [root, familyKey = '', node, childKey] = path.split('/')
    if (root === 'familyz' && node === 'childz' && childKey) tree.update({ [childDtPath(familyKey, childKey)]: now() })
  }
}
