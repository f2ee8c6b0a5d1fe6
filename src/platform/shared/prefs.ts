import { type AsyncQueue, createAsyncQueue, throwLater } from '~/util/async'
import type { PrefEntry, Prefs } from '../stores'

/** Where the texts lie. Null removes an entry. */
export interface PrefBacking {
  read(key: string): string | null | Promise<string | null>
  write(key: string, raw: string | null): void | Promise<void>
  keys(): string[] | Promise<string[]>
}

type RawHandler = (raw: string | null) => void
interface Listener {
  handler: RawHandler
  context: unknown
  /** Set once it got its first text; before that a change would reach it twice. */
  ready: boolean
}

/** One queue a key, shared by all its entry objects: overlapping changes both last, and every listener sees them in order. */
export function createPrefs(backing: PrefBacking): Prefs {
  const slots = new Map<string, Slot>()
  const slot = (key: string): Slot => {
    const found = slots.get(key) ?? new Slot(key, backing)
    slots.set(key, found)
    return found
  }
  return {
    get: (key) => slot(key).get(),
    set: (key, text) => slot(key).set(text),
    clear: (key) => slot(key).clear(),
    entry: slot,
    keys: async () => backing.keys(),
  }
}

class Slot implements PrefEntry {
  private readonly queue: AsyncQueue = createAsyncQueue()
  private listeners: readonly Listener[] = []

  constructor(
    private readonly key: string,
    private readonly backing: PrefBacking,
  ) {}

  get(): Promise<string | null> {
    return this.queue.add(() => this.backing.read(this.key))
  }

  set(raw: string): Promise<void> {
    return this.queue.add(() => this.write(raw))
  }

  clear(): Promise<void> {
    return this.queue.add(() => this.write(null))
  }

  update(fn: (raw: string | null) => string | null): Promise<void> {
    return this.queue.add(async () => this.write(fn(await this.backing.read(this.key))))
  }

  onValue(handler: RawHandler, context?: unknown): () => void {
    const listener: Listener = { handler, context, ready: false }
    this.listeners = [...this.listeners, listener]
    this.queue
      .add(async () => {
        const raw = await this.backing.read(this.key)
        listener.ready = true
        this.tell([listener], raw)
      })
      .catch(throwLater)
    return () => this.remove(listener)
  }

  offValue(handler: RawHandler, context?: unknown): void {
    const listener = this.listeners.find((entry) => entry.handler === handler && entry.context === context)
    if (listener) this.remove(listener)
  }

  private remove(listener: Listener): void {
    this.listeners = this.listeners.filter((entry) => entry !== listener)
  }

  private async write(raw: string | null): Promise<void> {
    await this.backing.write(this.key, raw)
    this.tell(this.listeners, raw)
  }

  private tell(listeners: readonly Listener[], raw: string | null): void {
    for (const listener of listeners) {
      if (!listener.ready || !this.listeners.includes(listener)) continue
      try {
        listener.handler.call(listener.context, raw)
      } catch (error) {
        // the text is stored: a failing listener must not make the write look failed
        throwLater(error)
      }
    }
  }
}
