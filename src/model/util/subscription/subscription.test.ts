/*
 * Drives a subscription through a hand-made tree database. `connect` plays the connection value,
 * `tell` hands events to the handlers registered at a path, and the results are read from
 * `store.seen` and `database.streams`. Each test starts with a subscription opened for path "p"
 * and user "u" but not yet connected, and ends by closing it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Database, type DatabaseReference, installPlatform, type SnapshotHandler } from '~/platform'
import { memoryPlatform } from '~/platform/memory'
import { openSubscription } from './openSubscription'
import type { SubscriptionImpl } from './SubscriptionImpl'
import type { SubscriptionListener } from './SubscriptionListener'

/** As much of the tree database as a subscription touches; what the back end does is done by hand. */
class FakeDatabase {
  /**
   * By event and path, such as "child_added streamz/p/u/key1".
   */
  readonly listeners = new Map<string, SnapshotHandler[]>()
  /**
   * While set, `set` rejects with this error; the other writes still succeed.
   */
  refused: Error | undefined
  private count = 0

  ref(path = ''): DatabaseReference {
    const add = (event: string, handler: SnapshotHandler) => {
      const name = `${event} ${path}`
      this.listeners.set(name, [...(this.listeners.get(name) ?? []), handler])
      return handler
    }
    const off = (event: string, handler: SnapshotHandler) => {
      // Handlers are matched by identity, so `off` needs the very function that `on` got. An
      // emptied list loses its key, which `streams` and the final size check rely on.
      const left = (this.listeners.get(`${event} ${path}`) ?? []).filter((each) => each !== handler)
      if (left.length) this.listeners.set(`${event} ${path}`, left)
      else this.listeners.delete(`${event} ${path}`)
    }
    const ok = () => Promise.resolve()
    const ref = {
      key: path.split('/').at(-1),
      on: add,
      off,
      // The count runs through the whole database: the first attachment gets key1, the next key2,
      // so a key also tells how many were made.
      push: () => this.ref(`${path}/key${++this.count}`),
      set: () => (this.refused ? Promise.reject(this.refused) : ok()),
      update: ok,
      remove: ok,
      onDisconnect: () => ({ remove: ok }),
      orderByKey: () => ref,
    }
    return Object.assign(ref, { ref }) as unknown as DatabaseReference
  }

  tell(event: string, path: string, value: unknown, key = 'batch'): void {
    // `on` and `off` replace the array instead of changing it, so a handler may detach itself
    // while this loop runs.
    for (const handler of this.listeners.get(`${event} ${path}`) ?? []) handler({ key, val: () => value } as never)
  }

  /** The keys of the streams that are listened to. */
  get streams(): string[] {
    return [...this.listeners.keys()]
      .filter((name) => name.startsWith('child_added'))
      .map((name) => name.split('/').at(-1) ?? '')
  }
}

class Store implements SubscriptionListener {
  readonly seen: unknown[] = []
  onSubscriptionConnect(opts: object): void {
    this.seen.push(opts)
  }
  onSubscriptionUpdate(batch: unknown): void {
    this.seen.push(batch)
  }
  /**
   * Not recorded: `seen` holds connects and batches only.
   */
  onSubscriptionDisconnect(): void {}
  onSubscriptionError(): void {}
}

let phone: ReturnType<typeof memoryPlatform>
let database: FakeDatabase
let store: Store
let subscription: SubscriptionImpl
const connect = (connected: boolean) => database.tell('value', '.info/connected', connected)

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] })
  phone = memoryPlatform()
  installPlatform(phone)
  database = new FakeDatabase()
  store = new Store()
  subscription = openSubscription(database as unknown as Database, 'p', 'u', store)
})
afterEach(() => {
  subscription.close()
  // Fails when any handler, the connection's included, outlives `close`.
  expect(database.listeners.size).toBe(0)
  vi.useRealTimers()
})

test('attaches only in front and connected, each time under a new key', () => {
  expect(database.streams).toEqual([])
  connect(true)
  expect(store.seen).toEqual([{}, { reconnect: true }])
  phone.host.setAppState('background')
  expect(database.streams).toEqual([])
  subscription.disconnectReconnect()
  expect(database.streams).toEqual([])
  phone.host.setAppState('active')
  phone.host.setAppState('inactive')
  // key2 shows that `disconnectReconnect` in the background used up no key, and that "inactive"
  // neither detached nor attached.
  expect(database.streams).toEqual(['key2'])
  expect(store.seen).toHaveLength(4)
})

test('the tenth batch within a second is left to a sync; a connect in the pause leaves one stream', async () => {
  connect(true)
  store.seen.length = 0
  // After nine batches the count is 9, so the tenth meets 9 + 1 >= 10: it is dropped and the
  // stream goes at once, before the pause begins.
  for (let i = 1; i <= 10; i++) database.tell('child_added', 'streamz/p/u/key1', i, `${i}`)
  expect(store.seen).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9])
  expect(database.streams).toEqual([])
  connect(false)
  connect(true)
  // The pause lasts under 15 seconds, so it ends here, finds key2 attached and leaves it alone.
  await vi.advanceTimersByTimeAsync(15_000)
  expect(database.streams).toEqual(['key2'])
})

test('batches more than a second apart are all taken', async () => {
  connect(true)
  for (let i = 1; i <= 20; i++) {
    database.tell('child_added', 'streamz/p/u/key1', i, `${i}`)
    await vi.advanceTimersByTimeAsync(1001)
  }
  // Two connect calls and 20 batches; each gap of 1001 ms starts the count again at 1.
  expect(store.seen).toHaveLength(22)
})

test('a lost entry is asked for again, a refused one only at the next connect', async () => {
  connect(true)
  database.tell('value', 'subscriptionz/p/u/key1', null)
  await vi.advanceTimersByTimeAsync(0)
  expect(database.streams).toEqual(['key2'])
  database.refused = Object.assign(new Error('no'), { code: 'database/permission-denied' })
  // key2 was accepted before the refusals began, so its loss still leads to key3. The entry of
  // key3 is refused, and its null must not bring a key4.
  database.tell('value', 'subscriptionz/p/u/key2', null)
  await vi.advanceTimersByTimeAsync(0)
  database.tell('value', 'subscriptionz/p/u/key3', null)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(database.streams).toEqual(['key3'])
})
