interface Entry<T> {
  readonly etag: string
  readonly item: T
}

/**
 * Decoded records by key. One whose etag is unchanged comes back as the very same object, so that rows of a list needn't be
 * drawn again. Ask once per row, then `sweep()`: what a run didn't ask for is gone after the next one.
 */
export class ModelCache<T> {
  private current = new Map<string, Entry<T>>()
  private previous = new Map<string, Entry<T>>()

  get(key: string, etag: string | null | undefined, make: () => T): T {
    const known = this.current.get(key) ?? this.previous.get(key)
    // without an etag nobody knows whether the record has changed
    const entry = known && etag && known.etag === etag ? known : { etag: etag ?? '', item: make() }
    this.current.set(key, entry)
    return entry.item
  }

  sweep(): this {
    this.previous = this.current
    this.current = new Map()
    return this
  }
}
