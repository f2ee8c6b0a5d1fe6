/*
 * Checks the models with inputs that the tests drive by hand, and the local storage models against
 * a platform in memory. `Source` plays whatever a model listens to: `say` sends a value and
 * `failWith` a failure. Since much of the delivery is asynchronous, tests call `settled` before
 * they look at what listeners have seen.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { installPlatform } from '~/platform'
import { memoryPlatform } from '~/platform/memory'
import { LocalStorageMapModel, LocalStorageModel, ModelCache, MultiSubModel, memo, WithAttachToSource } from './index'
import { ChildItemzModel, type ChildRef, ModelEmitter, WrapperModel } from './observable'

class Source<T> extends ModelEmitter<T> {
  /**
   * Without an argument the source has no value yet, which keeps whoever needs one waiting.
   */
  constructor(value?: T) {
    super()
    this.value = value
  }
  say(value: T): void {
    this.emit('value', value)
  }
  failWith(error: Error): void {
    this.fail(error)
  }
}
class Doubled extends WrapperModel<number, number> {
  protected override toValue(inner: number): number {
    return inner * 2
  }
}
/**
 * A real timer of 5 ms, long enough for pending promise chains to run out.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve, 5))

beforeEach(() => installPlatform(memoryPlatform()))

test('a listener gets the current value once, then every later one, until it is removed', async () => {
  const source = new Source(1)
  const seen: number[] = []
  const off = source.onValue((value) => seen.push(value))
  source.onValue(() => {
    // Throws at 1 and again at 2; neither may reach `say` or keep the value from the other
    // listener.
    throw new Error('another listener is broken')
  })
  await settled()
  source.say(2)
  off()
  source.say(3)
  // Nothing is awaited after `say(2)`, so the 2 has to arrive within that call.
  expect(seen).toEqual([1, 2])
})

test('whoever waits gets the first value that passes, or the failure of the source', async () => {
  const source = new Source<number>()
  const model = new Doubled(source)
  // 1 becomes 2 and doesn't pass; 3 becomes 6 and does. The test sees the doubled value, not the
  // inner one.
  const big = model.awaitValue((value) => value > 5)
  source.say(1)
  await settled()
  source.say(3)
  expect(await big).toBe(6)
  // The 6 isn't kept after the waiter was served, so the `get` below waits anew and meets the
  // failure.
  expect(model.getVal()).toBeUndefined()
  const never = model.get()
  source.failWith(new Error('refused'))
  source.failWith(new Error('refused'))
  await expect(never).rejects.toThrow('refused')
})

test('a merged value comes once every item has one, and leaves out what has left the list', async () => {
  const childz = new Source<ChildRef[]>()
  const itemz: Record<string, Source<string>> = { a: new Source('A'), b: new Source() }
  class Merged extends ChildItemzModel<string, string, { childz(): Source<ChildRef[]> }> {
    protected override itemModel(childKey: string): Source<string> {
      // A child without a source of its own would hold the merged value back, as "b" does at
      // first.
      return itemz[childKey] ?? new Source()
    }
    protected override toValue(values: readonly (readonly [string, string])[]): string {
      return values.map(([key, value]) => key + value).join()
    }
  }
  const seen: string[] = []
  new Merged({ childz: () => childz }).onValue((value) => seen.push(value))
  childz.say([])
  await settled()
  childz.say([
    { key: 'b', familyKey: 'f' },
    { key: 'a', familyKey: 'f' },
  ])
  await settled()
  // An empty list is complete at once and gives the empty text. The list of b and a gives nothing
  // yet, because b has no value.
  expect(seen).toEqual([''])
  itemz.b?.say('B')
  await settled()
  childz.say([{ key: 'a', familyKey: 'f' }])
  await settled()
  // The order is that of the list, b before a, not that of the sources.
  expect(seen).toEqual(['', 'bB,aA', 'aA'])
})

test('two changes of one map at once both last, through any model of the entry', async () => {
  const one = new LocalStorageMapModel<{ a?: number; b?: number }>('map')
  const two = new LocalStorageMapModel<{ a?: number; b?: number }>('map')
  // Both calls change the same stored map at the same time; if each wrote back its own earlier
  // reading, one field would be lost.
  await Promise.all([one.setItem('a', 1), two.setItem('b', 2)])
  expect(await one.get()).toEqual({ a: 1, b: 2 })
  // The answer is the map as it was before the change. Null removes a field, and a map without
  // fields leaves no entry behind.
  expect(await one.setItemz({ a: null, b: null })).toEqual({ a: 1, b: 2 })
  expect(await one.entry.get()).toBeNull()
})

test('a choice shows ahead of its write, never steps back to an earlier one, and is taken back if it fails', async () => {
  const model = new LocalStorageMapModel<{ period?: number }>('ahead')
  const seen: (number | undefined)[] = []
  // Notes a period only when it differs from the last one noted, so repeats don't show but a step
  // back from 14 to 7 would.
  model.onValue(({ period }) => period === seen.at(-1) || seen.push(period))
  await settled()
  const writes = [model.setItemzAtOnce({ period: 7 }), model.setItemzAtOnce({ period: 14 })]
  // Checked before either write is awaited.
  expect(seen).toEqual([7, 14])
  await Promise.all(writes)
  expect(await model.get()).toEqual({ period: 14 })

  // Only the next write fails: 1 shows ahead of it, then the stored 14 comes back.
  vi.spyOn(model.entry, 'update').mockRejectedValueOnce(new Error('disk full'))
  await expect(model.setItemzAtOnce({ period: 1 })).rejects.toThrow('disk full')
  await settled()
  expect(seen).toEqual([7, 14, 1, 14])
})

test('a local copy follows its source and reaches every model of the entry; broken text counts as absent', async () => {
  class Copy extends WithAttachToSource(LocalStorageModel<string[]>) {}
  const source = new Source(['a'])
  const copy = new Copy('copy')
  const seen = vi.fn()
  new LocalStorageModel<string[]>('copy').onValue(seen)
  copy.attachToSource(source)
  await settled()
  expect(await copy.get()).toEqual(['a'])
  // With `true` the stored copy goes too, hence the final null in `seen`; the ["b"] said
  // afterwards is no longer copied.
  await copy.close(true)
  source.say(['b'])
  await settled()
  expect(seen.mock.calls.map(([value]) => value)).toEqual([null, ['a'], null])
  // Written to the entry directly, as text that isn't valid JSON.
  await copy.entry.set('{')
  expect(await copy.get()).toBeNull()
})

test('an unchanged record stays the same object; what a run left out is gone after the next', () => {
  const cache = new ModelCache<object>()
  const get = (etag: string | null) => cache.get('a', etag, () => ({}))
  const first = get('1')
  cache.sweep()
  expect(get('1')).toBe(first)
  expect(get('2')).not.toBe(first)
  // Without an etag nothing can be recognised as unchanged, so each call makes a new object.
  expect(get(null)).not.toBe(get(null))
  const last = get('3')
  // The first sweep keeps the record, as it was asked for since the last one; the second finds it
  // unused and drops it.
  cache.sweep().sweep()
  expect(get('3')).not.toBe(last)
})

test('one object per owner, getter and arguments', () => {
  const owner = { child: (key: string): object => memo(() => ({}), owner, owner.child, key) }
  expect(owner.child('a')).toBe(owner.child('a'))
  expect(owner.child('a')).not.toBe(owner.child('b'))
})

test('a service acts once all of its models have a value', async () => {
  const models = { a: new Source(1), b: new Source<string | null>(null) }
  const updates: object[] = []
  class Service extends MultiSubModel<typeof models, { a: number; b: string | null }> {
    protected override update(values: object): void {
      updates.push(values)
    }
  }
  const service = new Service(models, {}, { a: (model) => model.a, b: (model) => model.b })
  await service.open()
  await settled()
  // Up to here b is null, which counts as no value: there is no update with { a: 1, b: null }.
  models.b.say('x')
  models.a.say(2)
  await service.close()
  models.a.say(3)
  expect(updates).toEqual([
    { a: 1, b: 'x' },
    { a: 2, b: 'x' },
  ])
})
