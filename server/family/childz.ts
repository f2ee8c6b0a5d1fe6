import { type Branch, isBranch, type MaybeValue, type Value } from '../../src/util/treeValue'
import type { Backend, User } from '../backend'
import { childDtPath } from './childDtz'
import type { RecordChange } from './consume'
import { CallError, type Family, requireMember } from './context'
import { photoOf, takeLeftPhotoz } from './leftPhotoz'

/** Erases a profile and all that was recorded for it, for every caregiver. Repeating it succeeds. */
export function deleteChild(family: Family, user: User | null, familyKey: string, childKey: string): void {
  requireMember(family, familyKey, user)
  const { backend, photos } = family
  const { tree, records } = backend
  const path = `familyz/${familyKey}`
  const child = tree.get(`${path}/childz/${childKey}`)
  if (child === null && tree.get(`${path}/deletedChildz/${childKey}`) === null)
    throw new CallError('not-found', 'no such profile')
  const now = backend.now()
  const erased = records.ofChild(familyKey, childKey).map(([key, json]) => ({ key, before: JSON.parse(json) as Value }))
  const shown = erased.map(({ before }) => isBranch(before) && photoOf(before))
  for (const uri of [...shown, ...takeLeftPhotoz(backend, familyKey, childKey)])
    if (typeof uri === 'string') photos.removeByUri(familyKey, uri)
  backend.atomic(() => {
    const changes: Record<string, MaybeValue> = { [childDtPath(familyKey, childKey)]: null }
    if (child !== null) {
      changes[`${path}/childz/${childKey}`] = null
      changes[`${path}/deletedChildz/${childKey}`] = markOf(child)
      backend.after(() => backend.emptyLog())
    }
    for (const userKey of tree.keys(`${path}/userz`)) {
      changes[`${path}/userz/${userKey}/childz/${childKey}`] = null
      changes[`${path}/userz/${userKey}/liveActivities/optOut/${childKey}`] = null
    }
    tree.update(changes)
    const marks: RecordChange[] = erased.map(({ key, before }) => ({
      familyKey,
      key,
      before,
      value: { deleteDt: now },
    }))
    for (const { key } of marks) {
      const createUserKey = records.get(familyKey, key)?.createUserKey ?? ''
      records.put(
        familyKey,
        key,
        { json: JSON.stringify({ deleteDt: now }), changedDt: now, etag: '', createUserKey, deleted: true },
        null,
      )
    }
    if (marks.length) backend.after(() => family.send(marks))
  })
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
