import type { Prefs } from '../stores'

type Listener = () => void

/** A value that a view can follow (`useSyncExternalStore`) and that outlives a restart. Every change replaces the whole value. */
export class StoredState<T extends object> {
  private listeners = new Set<Listener>()

  private constructor(
    private readonly prefs: Prefs,
    private readonly key: string,
    private current: T,
  ) {}

  /** Begins with the given value, whatever was stored. */
  static start<T extends object>(prefs: Prefs, key: string, initial: T): StoredState<T> {
    return new StoredState(prefs, key, initial)
  }

  static async load<T extends object>(prefs: Prefs, key: string, initial: T): Promise<StoredState<T>> {
    return new StoredState(prefs, key, { ...initial, ...parse<T>(await prefs.get(key)) })
  }

  get = (): T => this.current

  subscribe = (listener: Listener): (() => void) => {
    this.listeners.add(listener)
    return () => this.listeners.delete(listener)
  }

  /** The new value holds at once; the promise settles when it is stored. */
  change(patch: Partial<T>): Promise<void> {
    this.current = { ...this.current, ...patch }
    const stored = this.prefs.set(this.key, JSON.stringify(this.current))
    for (const listener of [...this.listeners]) listener()
    return stored
  }
}

function parse<T>(raw: string | null): Partial<T> {
  try {
    const value: unknown = JSON.parse(raw ?? '{}')
    return typeof value === 'object' && value !== null ? (value as Partial<T>) : {}
  } catch {
    return {}
  }
}
