import type { Release } from '../budget'
import { MAX } from '../limits'
import type { Tree } from '../store/tree'

/**
 * Which devices of each account hear of changes. One too many ends the oldest: a phone on a train leaves a broken connection behind
 * each time it comes back, and must still be let in. A device that is there after all subscribes again.
 */
export class Subscriptions {
  /** By account and path, oldest first. */
  private readonly ofAccounts = new Map<string, Map<string, Release>>()

  constructor(private readonly tree: Tree) {}

  /** `take` finds the memory for it, and throws when there is none. */
  add(uid: string, path: string, take: () => Release): Release {
    const own = this.ofAccounts.get(uid) ?? new Map<string, Release>()
    const family = `${path.split('/', 3).join('/')}/`
    const inFamily = [...own.keys()].filter((each) => each.startsWith(family))
    const isFull = own.size >= MAX.subscriptions
    const [oldest] = inFamily.length >= MAX.familySubscriptions ? inFamily : isFull ? own.keys() : []
    if (oldest !== undefined) {
      own.get(oldest)?.()
      own.delete(oldest)
      this.tree.update({ [oldest]: null })
    }
    const release = take()
    this.ofAccounts.set(uid, own.set(path, release))
    return () => {
      release()
      if (own.get(path) === release) own.delete(path)
      if (!own.size && this.ofAccounts.get(uid) === own) this.ofAccounts.delete(uid)
    }
  }
}
