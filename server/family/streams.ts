import { pushKey } from '../../src/util/dbKey'
import { dict } from '../../src/util/value'
import type { Backend } from '../backend'
import { guard } from '../guard'
import type { Value } from '../store/json'
import type { RecordChange } from './consume'

/** A device that gets ten batches within a second drops its stream and fetches everything again. */
const BATCH_MS = 150
/** A device may ask for what changed before its new subscription arrives here, so that one begins with the latest changes. */
const OVERLAP_MS = 60_000
/** More unread batches than this mean that the device is gone or stuck. It subscribes again when it is back. */
const MAX_UNREAD = 200

interface Outgoing {
  batch: Record<string, Value>
  timer: NodeJS.Timeout | null
}

/** Sends accepted changes to every device that listens: the first at once, further ones gathered for a moment. */
export class Streams {
  private readonly families = new Map<string, Outgoing>()
  private closed = false

  constructor(private readonly backend: Backend) {
    backend.watch((changes) => {
      for (const [path, value] of changes) {
        const [root, , familyKey, , userKey, device, rest] = path.split('/')
        if (root === 'subscriptionz' && value === true && familyKey && userKey && device && !rest)
          this.begin(familyKey, userKey, device)
      }
    })
  }

  send(changes: RecordChange[]): void {
    for (const { familyKey, key, value } of changes) {
      let outgoing = this.families.get(familyKey)
      if (!outgoing) {
        outgoing = { batch: dict(), timer: null }
        this.families.set(familyKey, outgoing)
      }
      outgoing.batch[key] = value
    }
    for (const familyKey of new Set(changes.map((change) => change.familyKey)))
      if (!this.families.get(familyKey)?.timer) this.flush(familyKey)
  }

  close(): void {
    this.closed = true
    for (const { timer } of this.families.values()) if (timer) clearTimeout(timer)
    this.families.clear()
  }

  private flush(familyKey: string): void {
    const outgoing = this.families.get(familyKey)
    if (!outgoing || this.closed) return
    if (Object.keys(outgoing.batch).length === 0) {
      this.families.delete(familyKey)
      return
    }
    const { batch } = outgoing
    outgoing.batch = dict()
    outgoing.timer = setTimeout(() => this.flush(familyKey), BATCH_MS)
    // if it fails the records are safe all the same; devices get them with their next sync
    guard(this.backend.log, 'batch', () => this.deliver(familyKey, batch))()
  }

  private deliver(familyKey: string, batch: Record<string, Value>): void {
    const { tree } = this.backend
    const path = `familyz/${familyKey}/trackz`
    const batchKey = pushKey()
    this.backend.atomic(() => {
      for (const userKey of tree.keys(`subscriptionz/${path}`))
        for (const device of tree.keys(`subscriptionz/${path}/${userKey}`)) {
          const stream = `${path}/${userKey}/${device}`
          if (tree.keys(`streamz/${stream}`).length < MAX_UNREAD)
            tree.update({ [`streamz/${stream}/${batchKey}`]: batch })
          else tree.update({ [`subscriptionz/${stream}`]: null, [`streamz/${stream}`]: null })
        }
    })
  }

  private begin(familyKey: string, userKey: string, device: string): void {
    const recent = this.backend.records.changedSince(familyKey, (this.backend.now() - OVERLAP_MS) * 1000)
    if (!recent.length) return
    const batch = dict(recent.map(([key, json]) => [key, JSON.parse(json) as Value] as const))
    this.backend.atomic(() =>
      this.backend.tree.update({ [`streamz/familyz/${familyKey}/trackz/${userKey}/${device}/${pushKey()}`]: batch }),
    )
  }
}
