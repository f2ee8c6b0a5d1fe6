import { dict } from '../src/util/value'
import type { Backend, User } from './backend'
import { consume, type RecordChange } from './family/consume'
import type { Rules } from './rules'
import type { MaybeValue, Value } from './store/json'

/**
 * A client's write, from the rules to the disk: all of its paths or none. Entries of the outgoing queue are consumed here
 * and never stored. Throws `Denied`.
 */
export function write(
  backend: Backend,
  rules: Rules,
  user: User | null,
  changes: Record<string, MaybeValue>,
  send: (changes: RecordChange[]) => void,
): void {
  backend.atomic(() => {
    rules.checkWrite(user, changes)
    const entries = new Map<string, Record<string, Value>>()
    const plain = dict<MaybeValue>()
    for (const path of Object.keys(changes)) {
      const value = changes[path] ?? null
      const keys = path.split('/')
      if (keys[0] !== 'instreamz') plain[path] = value
      else if (value !== null) {
        // an entry may come whole or field by field
        const entryPath = keys.slice(0, 6).join('/')
        const entry = entries.get(entryPath) ?? dict<Value>()
        entries.set(
          entryPath,
          keys.length === 6
            ? { ...entry, ...(typeof value === 'object' ? value : {}) }
            : { ...entry, [keys[6] as string]: value },
        )
      }
    }
    backend.tree.update(plain)
    rules.checkResult(plain)
    const accepted: RecordChange[] = []
    for (const path of [...entries.keys()].sort()) {
      const [, , familyKey, , userKey] = path.split('/') as [string, string, string, string, string]
      accepted.push(...consume(backend, familyKey, userKey, entries.get(path) ?? null))
    }
    if (accepted.length) backend.after(() => send(accepted))
  })
}
