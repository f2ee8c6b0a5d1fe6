import { sortBy } from '../src/util/list'
import { isBranch, type MaybeValue } from '../src/util/treeValue'
import { MAX } from './limits'
import type { Tree } from './store/tree'

/**
 * A browser that forgets the app's data comes back as another installation, and nothing takes the one before out of the profile. So
 * those seen longest ago give way, or they would fill it in time, and not even the name could be changed.
 */
export function dropInstallations(tree: Tree, changes: Record<string, MaybeValue>): void {
  const paths = Object.keys(changes).flatMap((path) => /^userz\/[^/]+\/_\/installations(?=\/)/.exec(path)?.[0] ?? [])
  for (const path of new Set(paths)) {
    const known = tree.get(path)
    if (!isBranch(known)) continue
    const oldest = sortBy(Object.keys(known), (id) => lastSeen(known[id])).slice(0, -MAX.installations)
    for (const id of oldest)
      tree.update({
        [`${path}/${id}`]: null,
        [`installationLastSeen/${lastSeen(known[id])}/${path.split('/')[1]}/${id}`]: null,
      })
  }
}

const lastSeen = (installation: MaybeValue | undefined): number =>
  isBranch(installation) && typeof installation.lastSeen === 'number' ? installation.lastSeen : 0
