/** Models over single entries of the device's key-value store, kept as JSON. */
import { type PrefEntry, platform } from '~/platform'
import { type AsyncQueue, createAsyncQueue } from '~/util/async'
import { isEmpty } from '~/util/value'
import { ModelEmitter } from './observable'

export abstract class LocalStorageBaseModel<V> extends ModelEmitter<V> {
  readonly key: string
  readonly entry: PrefEntry

  constructor(key: string) {
    super()
    this.key = key
    this.entry = platform.prefs.entry(key)
  }

  /** Null stands for an absent entry. */
  protected _rawVal(raw: string | null): V {
    return (raw === null ? null : JSON.parse(raw)) as V
  }

  protected _valRaw(value: V | null | undefined): string | null {
    return value === null || value === undefined ? null : JSON.stringify(value)
  }

  protected override _firstListenerAdded(): void {
    super._firstListenerAdded()
    this.entry.onValue(this._handleValue)
  }

  protected override _lastListenerRemoved(): void {
    this.entry.offValue(this._handleValue)
    this._resetValue()
    super._lastListenerRemoved()
  }

  protected readonly _handleValue = (raw: string | null): void => this._enqueueEmitValue(() => this._rawVal(raw))
}

/** One value under one key; null when there is none. */
export class LocalStorageModel<T, V = T | null> extends LocalStorageBaseModel<V> {
  override async get(): Promise<V> {
    const raw = await this.entry.get()
    try {
      return this._rawVal(raw)
    } catch (error) {
      // an entry that can't be read would otherwise keep the app from opening for good
      this._logError(error, `'${this.key}'`)
      return this._rawVal(null)
    }
  }

  async set(value: V | null): Promise<void> {
    const raw = this._valRaw(value)
    await (raw === null ? this.entry.clear() : this.entry.set(raw))
  }

  async clear(): Promise<void> {
    await this.entry.clear()
  }
}

type Pairs<M> = { [K in keyof M]?: M[K] | null | undefined }

/** A map under one key, {} when there is none. */
export class LocalStorageMapModel<M extends object> extends LocalStorageModel<M, M> {
  protected override _rawVal(raw: string | null): M {
    return (raw === null ? {} : (JSON.parse(raw) ?? {})) as M
  }

  async getItem<K extends keyof M>(key: K): Promise<M[K] | undefined> {
    const map = await this.get()
    return Object.hasOwn(map, key) ? map[key] : undefined
  }

  setItem<K extends keyof M>(key: K, value: M[K] | null | undefined): Promise<Partial<M>> {
    return this.setItemz({ [key]: value } as Pairs<M>)
  }

  /** Null removes; the answer holds what was removed. One change at a time, or the second of two would undo the first. */
  setItemz(pairs: Pairs<M>): Promise<Partial<M>> {
    return queueOf(this.key).add(async () => {
      const map: M = { ...((await this.get()) as M) }
      const removed: Partial<M> = {}
      for (const key of Object.keys(pairs) as (keyof M)[]) {
        const value = pairs[key]
        if (value !== null && value !== undefined) map[key] = value as M[typeof key]
        else {
          if (Object.hasOwn(map, key)) removed[key] = map[key]
          delete map[key]
        }
      }
      await (isEmpty(map) ? this.clear() : this.set(map))
      return removed
    })
  }

  override async close(clear?: boolean): Promise<void> {
    if (clear) await this.clear()
  }
}

/** By entry, not by model: several models may stand on one entry. */
const queuez = new Map<string, AsyncQueue>()

function queueOf(key: string): AsyncQueue {
  const queue = queuez.get(key) ?? createAsyncQueue()
  queuez.set(key, queue)
  return queue
}
