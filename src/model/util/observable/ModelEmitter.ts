import { named } from '~/client/log'
import { createAsyncQueue } from '~/util/async'
import { toError } from '~/util/toError'

const log = named('model/util/observable')

/** @public */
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
  protected value: T | undefined
  private error: Error | undefined
  private listeningz: readonly Listening<T>[] = []
  private readonly errorHandlerz = new Set<(error: unknown) => void>()
  private readonly emitQueue = createAsyncQueue()
  private period = 0

  /** Calls the listener with the current value soon, and with every later one. Returns the function that removes it. */
  onValue(listener: (value: T) => void, context?: unknown): () => void {
    const listening: Listening<T> = { listener, context, heard: false }
    const isFirst = this.listeningz.length === 0
    this.listeningz = [...this.listeningz, listening]
    if (isFirst) this.firstListenerAdded()
    this.emitInitialValueAsync(listener, context)
    return () => this.remove(listening)
  }

  offValue(listener: (value: T) => void, context?: unknown): void {
    const listening = this.listeningz.find((item) => item.listener === listener && item.context === context)
    if (listening) this.remove(listening)
  }

  /** Hears why no value comes: a refused read, a failed query. */
  onError(handler: (error: unknown) => void): () => void {
    this.errorHandlerz.add(handler)
    return () => this.errorHandlerz.delete(handler)
  }

  /** The value that listeners last got, without waiting; undefined before the first one and while nobody listens. */
  getVal(): T | undefined {
    return this.value
  }

  /** Why the last read failed, here or in a model that this one is made of; undefined again with the next value. */
  getError(): Error | undefined {
    let { error } = this
    for (const source of this.sourcez()) error ??= source.getError()
    return error
  }

  /** Reads again whatever has failed. The last value and the error stay until the answer is there. */
  retry(): void {
    for (const source of this.sourcez()) source.retry()
    if (!this.error) return
    const { value } = this
    this.lastListenerRemoved()
    this.value = value
    this.firstListenerAdded()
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
      // a read that failed for an earlier listener would never answer this one
      this.retry()
    })
  }

  /** With `clear`, also what it keeps on this device. */
  async close(_clear?: boolean): Promise<void> {}

  /** The models that this one is made of. */
  protected sourcez(): readonly ModelEmitter<unknown>[] {
    return []
  }

  /** Start following the source here; call the base first. */
  protected firstListenerAdded(): void {}
  /** Stop following it here; call the base last. */
  protected lastListenerRemoved(): void {}

  protected emitInitialValueAsync(listener: (value: T) => void, context?: unknown): void {
    if (this.value === undefined) return
    queueMicrotask(() => {
      const listening = this.listeningz.find(
        (item) => item.listener === listener && item.context === context && !item.heard,
      )
      // a newer value may have reached the listener, or emptied the model, in the meantime
      if (listening && this.value !== undefined) this.call(listening, this.value)
    })
  }

  protected emit(_event: 'value', value: T): void {
    this.value = value
    this.error = undefined
    for (const listening of this.listeningz) this.call(listening, value)
  }

  /** Publishes what the function gives, in the order of the calls; `undefined` publishes nothing. */
  protected enqueueEmitValue(fn: () => T | undefined | Promise<T | undefined>): void {
    const period = this.period
    void this.emitQueue.add(async () => {
      if (period !== this.period) return
      try {
        const value = await fn()
        if (value !== undefined && period === this.period) this.emit('value', value)
      } catch (error) {
        if (period === this.period) this.fail(error)
      }
    })
  }

  /** For models that follow a source: once nobody listens, the value would grow old, so it is dropped, and so is one on its way. */
  protected resetValue(): void {
    this.value = undefined
    this.period++
  }

  protected fail(error: unknown, tag?: string): void {
    this.logError(error, tag)
    if (this.listeningz.length > 0) this.error = toError(error)
    this.notifyError(error)
  }

  /** Passes on an error that its own model has logged already. */
  protected readonly notifyError = (error: unknown): void => {
    for (const handler of [...this.errorHandlerz]) handler(error)
  }

  protected debugTag(): string {
    return this.constructor.name
  }

  protected logError(error: unknown, tag = ''): void {
    log.error(`${this.debugTag()} ${tag}`.trim(), error)
  }

  private remove(listening: Listening<T>): void {
    if (!this.listeningz.includes(listening)) return
    this.listeningz = this.listeningz.filter((item) => item !== listening)
    if (this.listeningz.length > 0) return
    this.error = undefined
    this.lastListenerRemoved()
  }

  private call(listening: Listening<T>, value: T): void {
    // removed by another listener of the same round
    if (!this.listeningz.includes(listening)) return
    listening.heard = true
    try {
      listening.listener.call(listening.context, value)
    } catch (error) {
      // one screen's mistake must not keep the value from the others
      this.logError(error, 'listener')
    }
  }
}
