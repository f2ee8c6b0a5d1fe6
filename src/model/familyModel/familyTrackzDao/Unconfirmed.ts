import { isObject } from '~/util/value'
import { timeOf, type Written } from './OwnWritez'

/**
 * Changes of this device that the back end hasn't seen yet. A sync can be through before the connection that sends them is
 * back: it then brings the version from before the change, which must not take its place.
 */
export class Unconfirmed {
  /** Stored here, and not in the outgoing queue yet. */
  private readonly unqueued = new Map<string, number>()
  private readonly queued = new Map<string, number>()

  stored(key: string, write: Written): void {
    keepLatest(this.unqueued, key, write)
  }

  /** From now on the queue tells whether it still waits. */
  handedOver(key: string, write: Written): void {
    keepLatest(this.queued, key, write)
    this.forget(key, write)
  }

  /** Also for a change that couldn't be stored after all. */
  forget(key: string, write: Written): void {
    if (this.unqueued.get(key) === timeOf(write)) this.unqueued.delete(key)
  }

  /** What has left the outgoing queue counts no more. */
  clearQueue(): void {
    this.queued.clear()
  }

  /** All that waits in the outgoing queue now. */
  addQueue(entries: readonly unknown[]): void {
    for (const entry of entries)
      for (const [key, write] of Object.entries(isObject(entry) && isObject(entry.value) ? entry.value : {}))
        if (isObject(write)) keepLatest(this.queued, key, write)
  }

  isLaterThan(key: string, incoming: Written): boolean {
    return Math.max(this.unqueued.get(key) ?? 0, this.queued.get(key) ?? 0) > timeOf(incoming)
  }
}

function keepLatest(times: Map<string, number>, key: string, write: Written): void {
  times.set(key, Math.max(times.get(key) ?? 0, timeOf(write)))
}
