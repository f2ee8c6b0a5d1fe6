/*
 * Checks how a failed read travels up through models built on one another, and how a retry travels
 * back down. A source that counts its reads, and whose answer the tests swap between a value and
 * an error, feeds a doubling wrapper and a keyed list. Answers pass through the emit queue, so the
 * tests wait for each outcome before they go on.
 */
import { expect, test, vi } from 'vitest'
import { KeyedModel } from './KeyedModel'
import { ModelEmitter } from './ModelEmitter'
import { WrapperModel } from './WrapperModel'

class Source<T> extends ModelEmitter<T> {
  reads = 0
  constructor(public answer: T | Error) {
    super()
  }
  read() {
    this.reads++
    this.enqueueEmitValue(() => (this.answer instanceof Error ? Promise.reject(this.answer) : this.answer))
  }
  protected override firstListenerAdded = () => this.read()
  protected override lastListenerRemoved = () => this.resetValue()
}
class Doubled extends WrapperModel<number, number> {
  protected toValue = (value: number) => value * 2
}
class Listed extends KeyedModel<ModelEmitter<number>, number, number[]> {
  /**
   * The class name is the key, so two models of the same class would share one item.
   */
  protected keyOf = (model: object) => model.constructor.name
  protected makeItem = (_: string, model: ModelEmitter<number>) => model
  protected merge = (valuez: ReadonlyMap<string, number>) => [...valuez.values()]
}
const broken = new Error('broken')

test('a failure from before reaches a model made of it, whose retry reads only what has failed', async () => {
  const [bad, good] = [new Source<number>(broken), new Source(1)]
  bad.onValue(() => {})
  await vi.waitFor(() => expect(bad.getError()).toBe(broken))
  // `bad` has already told its error and won't repeat it, so the list learns of it only by asking
  // `getError` when it starts to follow the wrapper.
  const list = new Listed(new Source([good, new Doubled(bad)]))
  const heard = vi.fn()
  list.onError(heard)
  list.onValue(() => {})
  await vi.waitFor(() => expect(heard).toHaveBeenCalledWith(broken))
  expect(list.getError()).toBe(broken)
  bad.answer = 2
  list.retry()
  await vi.waitFor(() => expect(list.getVal()).toEqual([1, 4]))
  // `bad` was read once at first and once by the retry, and its 2 doubled is the 4 above; `good`
  // had no error, so it wasn't read again.
  expect([list.getError(), good.reads, bad.reads]).toEqual([undefined, 1, 2])
})

test('the last value outlives a failure and the retry; the error goes with the last listener', async () => {
  const model = new Source(1)
  const off = model.onValue(() => {})
  await model.get()
  model.answer = broken
  model.read()
  await vi.waitFor(() => expect(model.getError()).toBe(broken))
  model.retry()
  // Checked before the new read has answered: `retry` puts the old value back after the reset.
  expect(model.getVal()).toBe(1)
  off()
  expect(model.getError()).toBeUndefined()
})

test('get() asks again what failed for another listener, and doesn’t wait for ever', async () => {
  const model = new Source<number>(broken)
  model.onValue(() => {})
  await vi.waitFor(() => expect(model.getError()).toBe(broken))
  // `get` is the second listener here and so starts no read by itself; the rejection comes from
  // the retry inside `awaitValue`.
  await expect(model.get()).rejects.toBe(broken)
  model.answer = 3
  expect(await model.get()).toBe(3)
})
