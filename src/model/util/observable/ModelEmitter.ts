import { named } from '~/client/log'
import { createAsyncQueue } from '~/util/async'

const log = named('model/util/observable')

export const debug = (text: string): void => log.debug(text)

// a method, not a function field: a model of a narrower value then stands in for one of a wider value
interface Listening<T> {
  listener(value: T): void
  readonly context: unknown
  heard: boolean
}

/**
 * The base of every model: a value that changes, and its listeners. A model follows its source only while somebody listens.
 * `undefined` means that there is no value yet and is never handed out; null is a value like any other.
 */
export abstract class ModelEmitter<T> {
  protected _value: T | undefined
  private _listeningz: readonly Listening<T>[] = []
  private readonly _errorHandlerz = new Set<(error: unknown) => void>()
  private readonly _emitQueue = createAsyncQueue()
  private _period = 0

  /** Calls the listener with the current value soon, and with every later one. The answer removes it. */
  onValue(listener: (value: T) => void, context?: unknown): () => void {
    const listening: Listening<T> = { listener, context, heard: false }
    const isFirst = this._listeningz.length === 0
    this._listeningz = [...this._listeningz, listening]
    if (isFirst) this._firstListenerAdded()
    this._emitInitialValueAsync(listener, context)
    return () => this._remove(listening)
  }

  offValue(listener: (value: T) => void, context?: unknown): void {
    const listening = this._listeningz.find((item) => item.listener === listener && item.context === context)
    if (listening) this._remove(listening)
  }

  /** Hears why no value comes: a refused read, a failed query. */
  onError(handler: (error: unknown) => void): () => void {
    this._errorHandlerz.add(handler)
    return () => this._errorHandlerz.delete(handler)
  }

  /** The value that listeners last got, without waiting; undefined before the first one and while nobody listens. */
  getVal(): T | undefined {
    return this._value
  }

  /** The current value. Computed for this call when nobody listens. */
  get(): Promise<T> {
    return this.awaitValue(() => true)
  }

  /** The first current or later value that passes. Fails when the source does, so that nobody waits for ever. */
  awaitValue<S extends T>(predicate: (value: T) => value is S): Promise<S>
  awaitValue(predicate: (value: T) => boolean): Promise<T>
  awaitValue(predicate: (value: T) => boolean): Promise<T> {
    return new Promise((resolve, reject) => {
      const stopz: (() => void)[] = []
      let settled = false
      const settle = (finish: () => void) => {
        settled = true
        for (const stop of stopz.splice(0)) stop()
        finish()
      }
      stopz.push(this.onError((error) => settle(() => reject(error))))
      const off = this.onValue((value) => {
        if (settled) return
        try {
          if (predicate(value)) settle(() => resolve(value))
        } catch (error) {
          settle(() => reject(error))
        }
      })
      if (settled) off()
      else stopz.push(off)
    })
  }

  /** With `clear`, also what it keeps on this device. */
  async close(_clear?: boolean): Promise<void> {}

  /** Start following the source here; call the base first. */
  protected _firstListenerAdded(): void {}
  /** Stop following it here; call the base last. */
  protected _lastListenerRemoved(): void {}

  protected _emitInitialValueAsync(listener: (value: T) => void, context?: unknown): void {
    if (this._value === undefined) return
    queueMicrotask(() => {
      const listening = this._listeningz.find((item) => item.listener === listener && item.context === context && !item.heard)
      // a newer value may have reached the listener, or emptied the model, in the meantime
      if (listening && this._value !== undefined) this._call(listening, this._value)
    })
  }

  protected _emit(_event: 'value', value: T): void {
    this._value = value
    for (const listening of this._listeningz) this._call(listening, value)
  }

  /** Publishes what the function gives, in the order of the calls; `undefined` publishes nothing. */
  protected _enqueueEmitValue(fn: () => T | undefined | Promise<T | undefined>): void {
    const period = this._period
    void this._emitQueue.add(async () => {
      if (period !== this._period) return
      try {
        const value = await fn()
        if (value !== undefined && period === this._period) this._emit('value', value)
      } catch (error) {
        if (period === this._period) this._fail(error)
      }
    })
  }

  /** For models that follow a source: what was learnt while listening is old news later on, and what is on its way is dropped. */
  protected _resetValue(): void {
    this._value = undefined
    this._period++
  }

  protected _fail(error: unknown, tag?: string): void {
    this._logError(error, tag)
    this._notifyError(error)
  }

  /** Passes on an error that its own model has logged already. */
  protected readonly _notifyError = (error: unknown): void => {
    for (const handler of [...this._errorHandlerz]) handler(error)
  }

  protected _debugTag(): string {
    return this.constructor.name
  }

  protected _logError(error: unknown, tag = ''): void {
    log.error(`${this._debugTag()} ${tag}`.trim(), error)
  }

  private _remove(listening: Listening<T>): void {
    if (!this._listeningz.includes(listening)) return
    this._listeningz = this._listeningz.filter((item) => item !== listening)
    if (this._listeningz.length === 0) this._lastListenerRemoved()
  }

  private _call(listening: Listening<T>, value: T): void {
    // removed by another listener of the same round
    if (!this._listeningz.includes(listening)) return
    listening.heard = true
    try {
      listening.listener.call(listening.context, value)
    } catch (error) {
      // one screen's mistake must not keep the value from the others
      this._logError(error, 'listener')
    }
  }
}
