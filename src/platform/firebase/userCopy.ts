import { now } from '~/util/clock'
import { createId } from '~/util/text'
import { type MaybeValue, valueAt } from '~/util/treeValue'
import { type Change, LocalCopy, type Part, type Write } from './localCopy'
import type { Disk } from './store'
import { toPath, withTime } from './value'

/** What the stored values of one user may take in all; the longest unused go first. */
const MAX_CACHE = 1_048_576
/** A value that is used again within this time isn't rewritten for it. */
const USED_STEP_MS = 3_600_000
/** Values up to this size are stored with every answer, larger ones a little later. */
const SMALL = 20_000
/** So many runs of the server are noted. A sync names those since the sync before it, seldom more than one or two. */
const MAX_SERVER_RUNZ = 50
const KEPT_BONUS_MS = 30 * 24 * 3_600_000

export interface QueuedWrite extends Write {
  /** Where it is kept until the server has answered; nothing for one that must not outlive the session. */
  key?: string
  settled?: (status: string, reason: unknown) => void
  /** The server didn't take it, and this device may have the only copy: it waits for the next start of the app. */
  refused?: boolean
  /** Refused because the user wasn't in the family, who may be invited again. */
  denied?: boolean
  /** The person knows of that, since this start or an earlier one. */
  told?: boolean
}

type Stored = { path: string; merge: boolean; data: MaybeValue; at: number; told?: boolean }

/**
 * The local copy of one user, kept on this device: unsent writes at once, values soon after they change. Another user has another
 * copy, so that what one has queued never goes out in the name of the next.
 */
export class UserCopy extends LocalCopy {
  /** Parts that go when the connection ends, e.g. this device's stream: not worth keeping. */
  readonly passing = new Set<string>()

  /** The runs of the server that this device has heard of; this copy is from the last one. */
  serverRunz: readonly string[] = []

  private loaded: Promise<void> | undefined
  /** Known once loaded. */
  private nextNumber: number | undefined
  private readonly sizes = new Map<string, { size: number; used: number }>()
  private readonly dirty = new Set<string>()
  private timer: ReturnType<typeof setTimeout> | undefined

  constructor(
    private readonly disk: Disk,
    readonly uid: string,
    /** Parts that stay, however long they are unused. */
    private readonly kept: ReadonlySet<string>,
  ) {
    super()
  }

  /** `start` holds the runs of the server. */
  private key = (table: 'write' | 'value' | 'start', id = '') => `tree/${encodeURIComponent(this.uid)}/${table}/${id}`

  /** Reads what an earlier session left. */
  load(): Promise<void> {
    this.loaded ??= this.read().catch((error: unknown) => {
      this.loaded = undefined
      throw error
    })
    return this.loaded
  }

  private async read(): Promise<void> {
    const [writes, values, [runz]] = await Promise.all([
      this.disk.entries(this.key('write')),
      this.disk.entries(this.key('value')),
      this.disk.entries(this.key('start')),
    ])
    this.serverRunz = runz ? (JSON.parse(runz[1]) as string[]) : []
    const earlier: QueuedWrite[] = []
    for (const [key, text] of writes) {
      const { path, merge, data, at, told } = JSON.parse(text) as Stored
      earlier.push({ path, merge, data, changes: changesOf(path, merge, data, at), key, told })
    }
    this.nextNumber = Number.parseInt(writes.at(-1)?.[0].slice(this.key('write').length) ?? '0', 10) + 1
    // what was written while we were reading comes after what an earlier session left
    const later = this.writes.splice(0) as QueuedWrite[]
    this.writes.push(...earlier, ...later)
    for (const write of later) this.keep(write)
    for (const [key, text] of values) {
      const path = key.slice(this.key('value').length)
      const { used, value, heardDt } = JSON.parse(text) as { used: number; value: MaybeValue; heardDt?: number }
      this.sizes.set(path, { size: text.length, used })
      const part = this.part(path)
      if (part.server === undefined) Object.assign(part, { server: value, heardDt })
    }
    for (const part of this.parts.values()) part.view = this.overlay(part)
  }

  /** Stored ahead of all that this run of the server will tell. */
  addServerRun(serverRun: string): void {
    if (serverRun === this.serverRunz.at(-1) || this.uid === '') return
    this.serverRunz = [...this.serverRunz, serverRun].slice(-MAX_SERVER_RUNZ)
    this.disk.set(this.key('start'), JSON.stringify(this.serverRunz))
  }

  /** What the server last told of the user's families, of those they have left, and of the profiles; and when that was, by its clock. */
  known(offsetMs: number): { d: Record<string, MaybeValue>; heardDtz: Record<string, number> } {
    // never a path within another one: the server would refuse all of it
    const own = ['familyKeyz', 'familySelfKey', 'leftDtz'].map((node) => `userz/${this.uid}/${node}`)
    const isMeant = (path: string) => /^familyz\/[^/]+\/(\w+|userz\/[^/]+)$/.test(path) || own.includes(path)
    const parts = [...this.parts.values()].filter(({ path, server }) => server !== undefined && isMeant(path))
    return {
      d: Object.fromEntries(parts.map(({ path, server }) => [path, server ?? null])),
      heardDtz: Object.fromEntries(parts.map(({ path, heardDt }) => [path, heardDt ? heardDt + offsetMs : 0])),
    }
  }

  queue(write: QueuedWrite): Part[] {
    if (this.nextNumber !== undefined) this.keep(write)
    return this.add(write)
  }

  private keep(write: QueuedWrite): void {
    // signed out, nothing may be written: what a closing model still tries must not stay on the device
    if (this.uid === '' || write.changes.every(([path]) => this.isPassing(path))) return
    const number = this.nextNumber as number
    this.nextNumber = number + 1
    const at = now().getTime()
    // another tab that took over may count from the same number
    write.key = this.key('write', `${String(number).padStart(12, '0')}-${createId(at)}`)
    this.store(write.key, write, at)
  }

  private store(key: string, { path, merge, data, told }: QueuedWrite, at: number): void {
    const stored: Stored = { path, merge, data, at, told }
    this.disk.set(key, JSON.stringify(stored))
  }

  /** Leaves a write in the queue that the server has refused. True when the person is to hear of it, and hasn't yet. */
  keepRefused(write: QueuedWrite, denied: boolean): boolean {
    Object.assign(write, { refused: true, denied })
    if (denied) return false
    const isNews = !write.told
    write.told = true
    if (isNews && write.key !== undefined) this.store(write.key, write, now().getTime())
    return isNews
  }

  /** How many records are on this device only, however often each was changed. */
  get refusedCount(): number {
    const refused = this.writes.filter((write: QueuedWrite) => write.refused && !write.denied)
    return new Set(refused.flatMap(recordsOf)).size
  }

  /** What was refused of the same records before this write was made: it has no place any more once this one is taken. */
  refusedBefore(write: QueuedWrite): QueuedWrite[] {
    const records = recordsOf(write)
    const earlier: QueuedWrite[] = this.writes.slice(0, this.writes.indexOf(write))
    return earlier.filter((each) => each.refused && recordsOf(each).every((key) => records.includes(key)))
  }

  override settle(write: QueuedWrite, accepted: boolean): Part[] {
    if (write.key !== undefined) this.disk.set(write.key, null)
    const parts = super.settle(write, accepted)
    // in one step with the write's removal, or a restart in between would show the value of before
    let size = 0
    for (const path of this.dirty) size += this.sizes.get(path)?.size ?? 0
    if (size < SMALL) this.saveValues()
    return parts
  }

  override part(path: string): Part {
    const part = super.part(path)
    const entry = this.sizes.get(path)
    if (entry && now().getTime() - entry.used > USED_STEP_MS) this.news(part)
    return part
  }

  override forget(path: string): void {
    super.forget(path)
    this.sizes.delete(path)
    this.dirty.delete(path)
    this.disk.set(this.key('value', path), null)
  }

  /** Removes everything from this device, or all but the writes. Gives those that are lost with it. */
  async clear(keepsUnsent: boolean): Promise<QueuedWrite[]> {
    await this.load()
    clearTimeout(this.timer)
    this.timer = undefined
    for (const table of keepsUnsent ? (['value', 'start'] as const) : (['write', 'value', 'start'] as const))
      for (const [key] of await this.disk.entries(this.key(table))) this.disk.set(key, null)
    this.parts.clear()
    this.sizes.clear()
    this.dirty.clear()
    this.serverRunz = []
    return keepsUnsent ? [] : this.writes.splice(0)
  }

  isPassing(path: string): boolean {
    for (let at = path; at !== ''; at = at.slice(0, Math.max(at.lastIndexOf('/'), 0)))
      if (this.passing.has(at)) return true
    return false
  }

  protected override news(part: Part): void {
    if (part.server === undefined || this.isPassing(part.path)) return
    this.dirty.add(part.path)
    this.timer ??= setTimeout(() => this.saveValues(), 300)
  }

  saveValues(): void {
    clearTimeout(this.timer)
    this.timer = undefined
    for (const path of this.dirty) {
      const part = this.parts.get(path)
      if (part?.server === undefined) continue
      // at the next start, room may be needed before the app has asked to keep it again
      const used = now().getTime() + (this.kept.has(path) ? KEPT_BONUS_MS : 0)
      const text = JSON.stringify({ used, value: part.server, heardDt: part.heardDt })
      this.sizes.set(path, { size: text.length, used })
      this.disk.set(this.key('value', path), text)
    }
    this.dirty.clear()
    this.dropUnused()
  }

  private dropUnused(): void {
    let total = 0
    for (const { size } of this.sizes.values()) total += size
    if (total <= MAX_CACHE) return
    for (const [path, { size }] of [...this.sizes].sort(([, a], [, b]) => a.used - b.used)) {
      if (total <= MAX_CACHE) return
      if (this.kept.has(path) || this.parts.get(path)?.live) continue
      total -= size
      this.forget(path)
    }
  }
}

/** The keys of the records in an entry of the outgoing queue. */
const recordsOf = ({ data }: QueuedWrite): string[] => Object.keys(valueAt(data, ['value']) ?? {})

/** What a write makes of the tree, with the server's times guessed. */
export function changesOf(path: string, merge: boolean, data: MaybeValue, time: number): Change[] {
  const value = withTime(data, time)
  if (!merge) return [[path, value]]
  return Object.entries(data as Record<string, MaybeValue>).map(([field, item]) => [
    toPath(`${path}/${field}`),
    withTime(item, time),
  ])
}
