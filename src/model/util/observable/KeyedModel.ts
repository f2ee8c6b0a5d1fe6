import { ModelEmitter } from './ModelEmitter'

interface Item<I> {
  readonly model: ModelEmitter<I>
  value: I | undefined
  offz: (() => void)[]
}

/**
 * One model per key of a changing list of keys, merged into one value. It is published only when every current key has
 * delivered: half a list would look like the whole one.
 */
export abstract class KeyedModel<R, I, T> extends ModelEmitter<T> {
  /** In key order. Kept while nobody listens, so that each key has one model for good. */
  protected readonly itemz = new Map<string, Item<I>>()
  protected firstLoaded = false
  private readonly recordz: ModelEmitter<readonly R[]>
  private offzByKey: (() => void)[] = []
  private listed = false
  private queued = false

  constructor(recordz: ModelEmitter<readonly R[]>) {
    super()
    this.recordz = recordz
  }

  protected abstract keyOf(record: R): string
  protected abstract makeItem(key: string, record: R): ModelEmitter<I>
  protected abstract merge(valuez: ReadonlyMap<string, I>): T | undefined
  /** Its key has left the list. */
  protected itemRemoved(_key: string, _model: ModelEmitter<I>): void {}

  protected override sourcez() {
    const followed = [...this.itemz.values()].filter(({ offz }) => offz.length > 0)
    return [this.recordz, ...followed.map(({ model }) => model)]
  }

  protected override firstListenerAdded(): void {
    super.firstListenerAdded()
    this.offzByKey = [
      this.recordz.onError(this.notifyError),
      this.recordz.onValue((recordz) => this.handleRecordz(recordz)),
    ]
  }

  protected override lastListenerRemoved(): void {
    for (const off of this.offzByKey.splice(0)) off()
    for (const item of this.itemz.values()) this.stop(item)
    this.listed = false
    this.queued = false
    this.firstLoaded = false
    this.resetValue()
    super.lastListenerRemoved()
  }

  private handleRecordz(recordz: readonly R[]): void {
    const before = new Map(this.itemz)
    this.itemz.clear()
    for (const record of recordz) {
      const key = this.keyOf(record)
      this.itemz.set(key, before.get(key) ?? { model: this.makeItem(key, record), value: undefined, offz: [] })
    }
    for (const [key, item] of before) {
      if (this.itemz.has(key)) continue
      this.stop(item)
      this.itemRemoved(key, item.model)
    }
    for (const item of this.itemz.values()) if (item.offz.length === 0) this.follow(item)
    this.listed = true
    this.publish()
  }

  private follow(item: Item<I>): void {
    item.offz = [
      item.model.onError(this.notifyError),
      item.model.onValue((value) => {
        item.value = value
        this.publish()
      }),
    ]
    // it may have failed for another listener, and won't say so again
    const error = item.model.getError()
    if (error) this.notifyError(error)
  }

  private stop(item: Item<I>): void {
    for (const off of item.offz.splice(0)) off()
    item.value = undefined
  }

  /** Several items that deliver together give one value. */
  private publish(): void {
    if (this.queued) return
    this.queued = true
    this.enqueueEmitValue(() => {
      this.queued = false
      const valuez = new Map<string, I>()
      for (const [key, { value }] of this.itemz) if (value !== undefined) valuez.set(key, value)
      if (!this.listed || valuez.size < this.itemz.size) return undefined
      this.firstLoaded = true
      return this.merge(valuez)
    })
  }
}
