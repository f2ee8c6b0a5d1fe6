import targaryen from 'targaryen'
import type { Backend, User } from '../../server/backend'
import { Denied, type Rules } from '../../server/rules'
import { databaseRules } from '../rules'

/** Has the database's own rules decide for our tree server, as the real database would. `has` tells of before the latest change. */
export function jsonRules(backend: Backend): Rules & { has(path: string): boolean } {
  // what an earlier stand-in has left in the same folder
  const roots = ['knownz', ...Object.keys(databaseRules.rules).filter((key) => !key.startsWith('.'))]
  const kept = roots.map((root) => [root, backend.tree.get(root)])
  let database = targaryen.database(databaseRules, plain(Object.fromEntries(kept)))
  backend.watch((all) => {
    // no rule looks at the records, and each would take it as long as there are others
    const changes = all.filter(([path]) => !path.startsWith('recordz/'))
    database = database.with({ data: database.root.$merge('/', plain(Object.fromEntries(changes))) })
  })
  const as = (user: User | null) =>
    user ? database.as({ uid: user.uid, token: user.email ? { email: user.email } : {} }) : database
  const canRead: Rules['canRead'] = (user, path) => as(user).read(`/${path}`).allowed
  return {
    canRead,
    manyReads: () => canRead,
    isHidden: () => false,
    checkWrite(user, changes) {
      const { allowed, info } = as(user).update('/', plain(changes))
      if (!allowed) throw new Denied(info)
    },
    checkResult() {},
    has: (path) => database.snapshot(path).exists(),
  }
}

/** It can't print an object without prototype. */
const plain = (changes: object) => JSON.parse(JSON.stringify(changes)) as object
