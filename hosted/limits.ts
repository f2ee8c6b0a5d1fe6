import { createHash } from 'node:crypto'
import type { Database } from 'firebase-admin/database'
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

const AT_ONCE = 1000

/** Takes away the counts whose time has passed, and what orders their commits. */
export async function sweepLimits(database: Database, nowMs: number): Promise<void> {
  const counts = database.ref('limitz').orderByKey().limitToFirst(AT_ONCE)
  for (let page = counts; ; ) {
    const found: [key: string, count: { endDt: number }][] = Object.entries((await page.get()).val() ?? {})
    const ended = found.filter(([, { endDt }]) => endDt < nowMs)
    const changes = ended.flatMap(([key]) => [`limitz/${key}`, `commitz/${key}`].map((path) => [path, null]))
    if (changes.length) await database.ref().update(Object.fromEntries(changes))
    const last = found.at(-1)
    if (!last || found.length < AT_ONCE) return
    page = counts.startAfter(last[0])
  }
}
