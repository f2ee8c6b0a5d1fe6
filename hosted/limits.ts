import { createHash } from 'node:crypto'
import type { Family } from '../server/family/context'
import { isBranch } from '../src/util/treeValue'
import type { Snapshot } from './snapshot'

/** Counts in the database, since each request may reach another instance. Names are hashed: they may be addresses. */
export const createLimit = (
  store: Snapshot,
  name: string,
  most: number,
  spanMs = 60_000,
): ReturnType<Family['createLimit']> => ({
  allows(who) {
    const path = `limitz/${createHash('sha256').update(`${name} ${who}`).digest('base64url')}`
    const found = store.tree.get(path)
    const isCurrent = isBranch(found) && Number(found.endDt) > store.nowMs
    const count = isCurrent ? Number(found.count) + 1 : 1
    if (count > most) return false
    store.tree.update({ [path]: { count, endDt: isCurrent ? Number(found.endDt) : store.nowMs + spanMs } })
    return true
  },
})
