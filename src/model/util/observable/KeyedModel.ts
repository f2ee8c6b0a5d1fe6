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
  protected readonly _itemz = new Map<string, Item<I>>()
  protected _firstLoaded = false
  private readonly _recordz: ModelEmitter<readonly R[]>
  private _offz: (() => void)[] = []
  private _listed = false
  private _queued = false

  constructor(recordz: ModelEmitter<readonly R[]>) {
    super()
    this._recordz = recordz
  }

  protected abstract _keyOf(record: R): string
  protected abstract _makeItem(key: string, record: R): ModelEmitter<I>
  protected abstract _merge(valuez: ReadonlyMap<string, I>): T | undefined
  /** Its key has left the list. */
  protected _itemRemoved(_key: string, _model: ModelEmitter<I>): void {}

  protected override _firstListenerAdded(): void {
    super._firstListenerAdded()
    this._offz = [this._recordz.onError(this._notifyError), this._recordz.onValue((recordz) => this._handleRecordz(recordz))]
  }

  protected override _lastListenerRemoved(): void {
    for (const off of this._offz.splice(0)) off()
    for (const item of this._itemz.values()) this._stop(item)
    this._listed = false
    this._queued = false
    this._firstLoaded = false
    this._resetValue()
    super._lastListenerRemoved()
  }

  private _handleRecordz(recordz: readonly R[]): void {
    const before = new Map(this._itemz)
    this._itemz.clear()
    for (const record of recordz) {
      const key = this._keyOf(record)
      this._itemz.set(key, before.get(key) ?? { model: this._makeItem(key, record), value: undefined, offz: [] })
    }
    for (const [key, item] of before) {
      if (this._itemz.has(key)) continue
      this._stop(item)
      this._itemRemoved(key, item.model)
    }
    for (const item of this._itemz.values()) if (item.offz.length === 0) this._follow(item)
    this._listed = true
    this._publish()
  }

  private _follow(item: Item<I>): void {
    item.offz = [
      item.model.onError(this._notifyError),
      item.model.onValue((value) => {
        item.value = value
        this._publish()
      }),
    ]
  }

  private _stop(item: Item<I>): void {
    for (const off of item.offz.splice(0)) off()
    item.value = undefined
  }

  /** Several items that deliver together give one value. */
  private _publish(): void {
    if (this._queued) return
    this._queued = true
    this._enqueueEmitValue(() => {
      this._queued = false
      const valuez = new Map<string, I>()
      for (const [key, { value }] of this._itemz) if (value !== undefined) valuez.set(key, value)
      if (!this._listed || valuez.size < this._itemz.size) return undefined
      this._firstLoaded = true
      return this._merge(valuez)
    })
  }
}
