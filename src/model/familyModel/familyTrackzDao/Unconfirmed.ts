import { layOverRecord } from '~/commons/layOver'
import type { TrackDbObj } from '~/commons/types'
import { isObject } from '~/util/value'
import { timeOf } from './OwnWritez'

interface Change {
  value: TrackDbObj
  /** The version that was changed, where the back end is told of it. */
  before?: TrackDbObj | undefined
  /** When the queue got it from here. */
  queuedMs?: number
}

/**
 * Changes of this device that the back end hasn't seen yet. A sync can be through before the connection that sends them is
 * back: it then brings the version from before the change, which must not take its place.
 */
export class Unconfirmed {
  /** Stored here, and not in the outgoing queue yet. */
  private readonly unqueued = new Map<string, Change[]>()
  private readonly queued = new Map<string, Change[]>()

  stored(key: string, change: Change): void {
    add(this.unqueued, key, change)
  }

  /** From now on the queue tells whether it still waits. */
  handedOver(key: string, value: TrackDbObj): void {
    const change = this.unqueued.get(key)?.find((each) => isSame(each.value, value))
    add(this.queued, key, { ...change, value, queuedMs: performance.now() })
    this.forget(key, value)
  }

  /** Also for a change that couldn't be stored after all. */
  forget(key: string, value: TrackDbObj): void {
    const others = this.unqueued.get(key)?.filter((each) => !isSame(each.value, value)) ?? []
    if (others.length) this.unqueued.set(key, others)
    else this.unqueued.delete(key)
  }

  /** What has left the outgoing queue counts no more, unless the queue got it only after that moment. */
  clearQueue(untilMs = Number.POSITIVE_INFINITY): void {
    for (const [key, changes] of this.queued) {
      const later = changes.filter(({ queuedMs = 0 }) => queuedMs > untilMs)
      if (later.length) this.queued.set(key, later)
      else this.queued.delete(key)
    }
  }

  /** All that waits in the outgoing queue now. */
  addQueue(entries: readonly unknown[]): void {
    for (const entry of entries) {
      const { value, operationz } = fieldsOf(entry)
      const beforez = fieldsOf(fieldsOf(operationz).before)
      for (const [key, record] of Object.entries(fieldsOf(value)))
        if (isObject(record))
          add(this.queued, key, { value: record, before: isObject(beforez[key]) ? beforez[key] : undefined })
    }
  }

  isLaterThan(key: string, incoming: TrackDbObj): boolean {
    return this.changes(key).some(({ value }) => timeOf(value) > timeOf(incoming))
  }

  /**
   * A later version of somebody else with what waits here laid over it, as the back end will do it: the change would otherwise vanish
   * from the screen until the outcome comes. Undefined when that version holds it all.
   */
  layOver(key: string, incoming: TrackDbObj): TrackDbObj | undefined {
    let laid: TrackDbObj | undefined
    if (incoming.deleteDt === undefined)
      for (const { value, before } of this.changes(key))
        laid = (before && layOverRecord(before, value, laid ?? incoming, false)) ?? laid
    return laid && { ...laid, updateDt: incoming.updateDt }
  }

  /** In the order in which they were made. */
  private changes(key: string): Change[] {
    return [...(this.queued.get(key) ?? []), ...(this.unqueued.get(key) ?? [])]
  }
}

function add(changes: Map<string, Change[]>, key: string, change: Change): void {
  const known = changes.get(key) ?? []
  if (!known.some(({ value }) => isSame(value, change.value))) changes.set(key, [...known, change])
}

const isSame = (a: TrackDbObj, b: TrackDbObj) => a.etag === b.etag && a.deleteDt === b.deleteDt
const fieldsOf = (value: unknown): Record<string, unknown> => (isObject(value) ? value : {})
