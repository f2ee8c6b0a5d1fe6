/*
 * Listens to the path where a user's changes for one family wait, and turns it into a pending flag
 * and a warning about slow syncs. One listener asks only whether an entry exists and passes each
 * change of that answer to the subscribers. Another looks at removed entries and gathers a line
 * for each record that waited too long, which a debounced report sends together. Nothing arrives
 * before `open`, and `close` drops the subscribers too, so they must subscribe again after a
 * reopening.
 */
import { tagWarn } from '~/client/crash'
import { named } from '~/client/log'
import type { Database, DatabaseQuery, DatabaseReference, DataSnapshot } from '~/platform'
import { debounce } from '~/util/async'
import { now } from '~/util/clock'
import { differenceInMinutes } from '~/util/date'
import { isObject } from '~/util/value'
import { instreamPath } from './trackModel/pushTrackInstream'

const log = named('model/familyModel/instreamzWatcher')

const SLOW_MINUTES = 15
const MAX_LINES = 50

type PendingHandler = (pending: boolean) => void

/** Knows whether changes of this user still wait for the back end, and reports those that waited very long. */
export class InstreamzWatcher {
  readonly database: Database
  readonly userKey: string
  readonly familyKey: string
  ref: DatabaseReference | null = null
  valueRef: DatabaseQuery | null = null
  private isPending = false
  private readonly subs = new Set<PendingHandler>()
  private warnSlowLogs: string[] = []

  constructor(database: Database, userKey: string, familyKey: string) {
    this.database = database
    this.userKey = userKey
    this.familyKey = familyKey
  }

  get path(): string {
    return instreamPath(this.familyKey, this.userKey)
  }

  async open(): Promise<void> {
    if (this.ref) return
    const ref = this.database.ref(this.path)
    // Set before the listeners are attached, so that a second call returns early instead of
    // attaching them twice.
    this.ref = ref
    try {
      ref.keepSynced(true)
    } catch (error) {
      log.warn(`unable to keep ${this.path} synced`, error)
    }
    const onCancel = (error: unknown) => log.warn(`${this.path} cancelled`, error)
    // One entry is enough to tell that something is waiting, however long the queue is.
    this.valueRef = ref.orderByKey().limitToFirst(1)
    this.valueRef.on('value', this.handleValue, onCancel)
    // On the whole path, since the query above would miss the removal of an entry behind the
    // first.
    ref.on('child_removed', this.handleRemoved, onCancel)
  }

  async close(): Promise<void> {
    if (!this.ref) return
    this.valueRef?.off('value', this.handleValue)
    this.ref.off('child_removed', this.handleRemoved)
    this.ref = null
    this.valueRef = null
    this.report.cancel()
    this.subs.clear()
  }

  hasPending(): boolean {
    return this.isPending
  }

  /** Calls back at once with the current state, and on every change. The answer ends it. */
  onPendingChange(handler: PendingHandler): () => void {
    this.subs.add(handler)
    this.call(handler)
    return () => this.subs.delete(handler)
  }

  private readonly handleValue = (snapshot: DataSnapshot): void => {
    const hasPending = snapshot.exists()
    if (hasPending === this.isPending) return
    this.isPending = hasPending
    // Goes through a copy: a handler that subscribes another during the loop would otherwise have
    // it called twice, as `onPendingChange` already calls it.
    for (const handler of [...this.subs]) this.call(handler)
  }

  /** A removed entry is one that the back end has taken in. */
  private readonly handleRemoved = (snapshot: DataSnapshot): void => {
    const entry = snapshot.val()
    const recordz = isObject(entry) && isObject(entry.value) ? Object.values(entry.value).filter(isObject) : []
    const linez = recordz.flatMap((record) => toSlowLine(record) ?? [])
    if (linez.length === 0) return
    this.warnSlowLogs.push(...linez)
    this.report()
  }

  private readonly report = debounce(() => {
    const linez = this.warnSlowLogs
    this.warnSlowLogs = []
    const text = `slow sync detected; ${linez.length} old instreamz removed path='${this.path}'`
    // The text gives the full count but lists at most 50 records: with 80 slow ones it says 80 and
    // shows the first 50.
    tagWarn(new Error([text, ...linez.slice(0, MAX_LINES)].join('\n')))
  }, 1000)

  private call(handler: PendingHandler): void {
    try {
      handler(this.isPending)
    } catch (error) {
      log.debug('pending handler', error)
    }
  }
}

/**
 * Measures from `updateDt`, or from `deleteDt` where that is no number. A record 15 minutes old
 * gives a line, one of 14 gives none.
 */
function toSlowLine({ deleteDt, key, updateDt }: Record<string, unknown>): string | undefined {
  const dt = typeof updateDt === 'number' ? updateDt : deleteDt
  if (typeof dt !== 'number') return undefined
  const minutes = differenceInMinutes(now(), dt)
  return minutes >= SLOW_MINUTES ? `track (${key ?? 'unknown'}) sync delayed ${minutes} minutes` : undefined
}
