import type { MaybeValue, Value } from '../../src/util/treeValue'
import { isObject } from '../../src/util/value'
import type { User } from '../backend'
import type { RecordChange } from './consume'
import { CallError, type Family, requireMember } from './context'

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
  for (const { before } of erased)
    if (isObject(before) && isObject(before.photo) && typeof before.photo.uri === 'string')
      photos.removeByUri(familyKey, before.photo.uri)
  backend.atomic(() => {
    const changes: Record<string, MaybeValue> = {}
    if (child !== null) {
      changes[`${path}/childz/${childKey}`] = null
      changes[`${path}/deletedChildz/${childKey}`] = child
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
