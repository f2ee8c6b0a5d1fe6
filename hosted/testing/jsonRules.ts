import targaryen from 'targaryen'
import type { Backend, User } from '../../server/backend'
import { Denied, type Rules } from '../../server/rules'
import { databaseRules } from '../rules'

/** Has the database's own rules decide for our tree server, as the real database would. `has` tells of before the latest change. */
export function jsonRules(backend: Backend): Rules & { has(path: string): boolean } {
  // what an earlier stand-in has left in the same folder
  const roots = ['erasing', 'knownz', ...Object.keys(databaseRules.rules).filter((key) => !/^(\.|recordz)/.test(key))]
  const kept = roots.map((root) => [root, backend.tree.get(root)])
  let database = targaryen.database(named(databaseRules), named(Object.fromEntries(kept)))
  backend.watch((all) => {
    // no rule looks at the records, and each would take it as long as there are others
    const changes = all.filter(([path]) => !path.startsWith('recordz/'))
    database = database.with({ data: changed(database.root, named(Object.fromEntries(changes))) })
  })
  const as = (user: User | null) =>
    user ? database.as({ uid: user.uid, token: user.email ? { email: user.email } : {} }) : database
  const canRead: Rules['canRead'] = (user, path) => as(user).read(`/${named(path)}`).allowed
  return {
    canRead,
    manyReads: () => canRead,
    isHidden: () => false,
    checkWrite(user, given) {
      const changes = named(given)
      const before = as(user)
      const after = before.with({ data: changed(before.root, changes) })
      for (const path of Object.keys(changes)) {
        const outcome = before.rules.tryWrite(path, before, after, null)
        if (!outcome.allowed) throw new Denied(outcome.info)
      }
    },
    checkResult() {},
    has: (path) => database.snapshot(named(path)).exists(),
  }
}

/** The evaluator takes a key that every object has for one that is there. So it knows them by other names, in the rules as well. */
const INHERITED = new RegExp(`(?<=["'/])(${Object.getOwnPropertyNames(Object.prototype).join('|')})(?=["'/])`, 'g')

/** It can't print an object without prototype either. */
const named = <T extends object | string>(value: T): T =>
  JSON.parse(JSON.stringify(value).replace(INHERITED, '$1~')) as T

/** Its own way copies all that lies beside each change, which takes it minutes for the records of a year. */
function changed(root: object, changes: object): object {
  const copies = new Set<unknown>()
  const copyOf = (node: unknown) => {
    if (copies.has(node)) return node as Record<string, unknown>
    const copy = { ...(node as object) }
    copies.add(copy)
    return copy as Record<string, unknown>
  }
  const next = copyOf(root)
  for (const [path, value] of Object.entries(changes)) {
    const keys = path.split('/')
    const last = keys.pop() as string
    let at = next
    for (const key of keys) at = at[key] = copyOf(at[key])
    at[last] = value
  }
  return next
}
