import type { MaybeValue } from '../../src/util/treeValue'
import type { User } from '../backend'
import { KB, type Release } from '../budget'
import { streamOf } from '../family/streams'
import { messageOf } from '../log'
import { Denied } from '../rules'
import { InvalidValue, TooBig } from '../store/json'
import { type Body, resolve } from './request'
import type { Share } from './shares'
import type { World } from './world'

const MAX_BYTES = 64 * KB
/** Each is a write to be made in one go with the others, so it counts as more than its bytes. */
const WRITE_BYTES = 4 * KB

/** What is to be done when a connection ends: the writes that it left for then, and the end of its subscriptions. */
export class Leftovers {
  private writes: { path: string; fields: string; release: Release }[] = []
  private readonly subscriptions = new Map<string, Release>()

  constructor(
    private readonly world: World,
    /** Throws when the share is used up. */
    private readonly take: (what: Share, amount: number) => Release,
  ) {}

  add(user: User | null, path: string, fields: Body): void {
    if (!user) throw new Denied(path)
    const text = JSON.stringify(fields)
    if (text.length > MAX_BYTES) throw new TooBig('too much to write on disconnect')
    const changes = resolve(this.world.backend, path, fields)
    this.world.rules.checkWrite(user, changes)
    if (subscriptionsIn(changes).length) throw new InvalidValue('a subscription needs a connection')
    this.writes.push({ path, fields: text, release: this.take('kept', WRITE_BYTES + path.length + text.length) })
  }

  cancel(path: string): void {
    this.forget((write) => `${write.path}/`.startsWith(`${path}/`))
  }

  /** Forgets the writes, whose user may no longer make them. */
  drop(): void {
    this.forget(() => true)
  }

  /** Notes the subscriptions that a write has begun. */
  subscribed({ uid }: User, changes: Record<string, MaybeValue>): void {
    for (const path of subscriptionsIn(changes))
      if (!this.subscriptions.has(path))
        this.subscriptions.set(
          path,
          this.world.subscriptions.add(uid, path, () => this.take('subscriptions', 1)),
        )
  }

  /** Notes those that it has ended. */
  unsubscribed(changes: Record<string, MaybeValue>): void {
    for (const path of Object.keys(changes)) {
      if (changes[path] !== null || !this.subscriptions.has(path)) continue
      this.subscriptions.get(path)?.()
      this.subscriptions.delete(path)
      // the app subscribes anew each time it comes to the front, and never takes back what it left for the time before
      this.forget((write) => write.path === path || write.path === streamOf(path))
    }
  }

  /** The writes are made with the user's rights; subscriptions end whatever those are by now. */
  run(user: User | null): void {
    const { backend, write } = this.world
    const { writes } = this
    const subscriptions = [...this.subscriptions]
    this.drop()
    this.subscriptions.clear()
    for (const [, release] of subscriptions) release()
    for (const { path, fields } of writes) {
      try {
        write(user, resolve(backend, path, JSON.parse(fields) as Body))
      } catch (error) {
        if (!(error instanceof Denied)) backend.log('on-disconnect write failed', { message: messageOf(error) })
      }
    }
    if (subscriptions.length)
      backend.atomic(() => backend.tree.update(Object.fromEntries(subscriptions.map(([path]) => [path, null]))))
  }

  private forget(matches: (write: { path: string }) => boolean): void {
    for (const write of this.writes.filter(matches)) write.release()
    this.writes = this.writes.filter((write) => !matches(write))
  }
}

const subscriptionsIn = (changes: Record<string, MaybeValue>) =>
  Object.keys(changes).filter((path) => changes[path] !== null && path.startsWith('subscriptionz/'))
