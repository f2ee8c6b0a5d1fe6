import type { Awaitable } from '../../src/util/async'
import { type Branch, isBranch, type MaybeValue, type Value } from '../../src/util/treeValue'
import type { Backend, User } from '../backend'
import { childDtPath } from './childDtz'
import { CallError, type Family, requireMember } from './context'
import { erase, erasingPath } from './erase'
import { takeLeftPhotoz } from './leftPhotoz'

/** Erases a profile and all that was recorded for it, for every caregiver. Repeating it succeeds. */
export function deleteChild(
  family: Family,
  user: User | null,
  familyKey: string,
  childKey: string,
): Awaitable<void> | undefined {
  requireMember(family, familyKey, user)
  const { tree } = family.backend
  const path = `familyz/${familyKey}`
  if (!tree.has(`${path}/childz/${childKey}`) && !tree.has(`${path}/deletedChildz/${childKey}`))
    throw new CallError('not-found', 'no such profile')
  takeProfile(family, familyKey, childKey)
  return family.inSteps(familyKey, erase(family, familyKey))
}

/** The profile is gone at once; its records follow as soon as somebody goes on with `erase`. */
export function takeProfile({ backend, photos }: Family, familyKey: string, childKey: string): void {
  const { tree } = backend
  const path = `familyz/${familyKey}`
  const child = tree.get(`${path}/childz/${childKey}`)
  for (const uri of takeLeftPhotoz(backend, familyKey, childKey)) photos.removeByUri(familyKey, uri)
  const changes: Record<string, MaybeValue> = { [childDtPath(familyKey, childKey)]: null }
  if (child !== null) {
    changes[`${path}/childz/${childKey}`] = null
    changes[`${path}/deletedChildz/${childKey}`] = markOf(child)
  }
  for (const userKey of tree.keys(`${path}/userKeyz`)) {
    changes[`${path}/userz/${userKey}/childz/${childKey}`] = null
    changes[`${path}/userz/${userKey}/liveActivities/optOut/${childKey}`] = null
  }
  backend.atomic(() => tree.update({ ...changes, [erasingPath(familyKey, childKey)]: true }))
}

/** What stays of an erased profile: that there was one. Apps count these, and take nothing but an object for one. */
export const markOf = (child: Value): Branch => ({
  type: isBranch(child) && typeof child.type === 'string' ? child.type : 'CHILD',
})

/** Earlier servers kept the whole profile, with its name and its dates. */
export function eraseDeletedChildz(backend: Backend): void {
  const { sql, tree } = backend
  backend.atomic(() =>
    sql.upgrade(2, () => {
      const rows = sql.all<[string]>("select path from node where path glob 'familyz/*/deletedChildz/*/*'")
      const paths = new Set(rows.map(([path]) => path.split('/', 4).join('/')))
      tree.update(Object.fromEntries([...paths].map((path) => [path, markOf(tree.get(path) as Value)])))
      backend.after(() => sql.emptyLog())
    }),
  )
}
