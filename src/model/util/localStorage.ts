/** Models over single entries of the device's key-value store, kept as JSON. */
import { type PrefEntry, platform } from '~/platform'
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
  protected rawVal(raw: string | null): V {
    return (raw === null ? null : JSON.parse(raw)) as V
  }

  protected valRaw(value: V | null | undefined): string | null {
    return value === null || value === undefined ? null : JSON.stringify(value)
  }

  protected override firstListenerAdded(): void {
    super.firstListenerAdded()
    this.entry.onValue(this.handleValue)
  }

  protected override lastListenerRemoved(): void {
    this.entry.offValue(this.handleValue)
    this.resetValue()
    super.lastListenerRemoved()
  }

  protected readonly handleValue = (raw: string | null): void => this.enqueueEmitValue(() => this.rawVal(raw))
}

/** One value under one key; null when there is none. */
export class LocalStorageModel<T, V = T | null> extends LocalStorageBaseModel<V> {
  override async get(): Promise<V> {
    return this.readableVal(await this.entry.get())
  }

  protected readableVal(raw: string | null): V {
    try {
      return this.rawVal(raw)
    } catch (error) {
      // an entry that can't be read would otherwise keep the app from opening for good
      this.logError(error, `'${this.key}'`)
      return this.rawVal(null)
    }
  }

  async set(value: V | null): Promise<void> {
    const raw = this.valRaw(value)
    await (raw === null ? this.entry.clear() : this.entry.set(raw))
  }

  async clear(): Promise<void> {
    await this.entry.clear()
  }

  override async close(clear?: boolean): Promise<void> {
    if (clear) await this.clear()
  }
}

type Pairs<M> = { [K in keyof M]?: M[K] | null }

/** A map under one key, {} when there is none. */
export class LocalStorageMapModel<M extends object> extends LocalStorageModel<M, M> {
  /** What listeners have been told ahead of its write, oldest first. */
  private readonly unwritten = new Set<Partial<M>>()

  protected override rawVal(raw: string | null): M {
    return (raw === null ? {} : (JSON.parse(raw) ?? {})) as M
  }

  async getItem<K extends keyof M>(key: K): Promise<M[K] | undefined> {
    const map = await this.get()
    return Object.hasOwn(map, key) ? map[key] : undefined
  }

  setItem<K extends keyof M>(key: K, value: M[K] | null | undefined): Promise<Partial<M>> {
    return this.setItemz({ [key]: value } as Pairs<M>)
  }

  /** Null removes; the answer holds what was removed. */
  setItemz(pairs: Pairs<M>): Promise<Partial<M>> {
    return this.change(() => pairs)
  }

  /** For a choice that should show before the disk has answered. If the write fails, listeners get back what is stored. */
  async setItemzAtOnce(pairs: Partial<M>): Promise<void> {
    this.unwritten.add(pairs)
    if (this.value) this.emit('value', this.value)
    try {
      await this.setItemz(pairs).finally(() => this.unwritten.delete(pairs))
    } catch (error) {
      if (this.value) this.enqueueEmitValue(() => this.get())
      throw error
    }
  }

  protected override emit(event: 'value', value: M): void {
    // the echo of an earlier write would take a later choice back for a moment
    super.emit(event, this.unwritten.size > 0 ? Object.assign({}, value, ...this.unwritten) : value)
  }

  /** Reads and writes in one step, or the second of two changes would undo the first. */
  protected async change(toPairs: (map: M) => Pairs<M>): Promise<Partial<M>> {
    const removed: Partial<M> = {}
    await this.entry.update((raw) => {
      const map: M = { ...this.readableVal(raw) }
      const pairs = toPairs(map)
      for (const key of Object.keys(pairs) as (keyof M)[]) {
        const value = pairs[key]
        if (value !== null && value !== undefined) map[key] = value as M[typeof key]
        else {
          if (Object.hasOwn(map, key)) removed[key] = map[key]
          delete map[key]
        }
      }
      return isEmpty(map) ? null : this.valRaw(map)
    })
    return removed
  }
}
