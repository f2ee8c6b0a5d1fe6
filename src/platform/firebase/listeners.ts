import { throwLater } from '~/util/async'
import { isBranch, type MaybeValue, sortKeys, valueAt } from '~/util/treeValue'
import type { DatabaseEvent, ServiceError } from '../backend'
import type { Part } from './localCopy'
import { firstChildren, isSame } from './value'

export interface Listener {
  readonly path: string
  readonly event: DatabaseEvent
  readonly limit: number | undefined
  /** What the caller gave; it names the listener when it is removed. */
  readonly handler: unknown
  tell(path: string, value: MaybeValue): void
  cancel?: (error: ServiceError) => void
}
interface Entry extends Listener {
  /** What the listener was last told of; undefined before its first event. */
  last: MaybeValue | undefined
  /** The whole of which that was the part asked for. */
  view: MaybeValue | undefined
}

/** The order in which one change is told, as the official client does it. */
const ORDER: readonly DatabaseEvent[] = ['child_removed', 'child_added', 'child_changed', 'value']

/** Tells every listener what changed since it was last told. */
export class Listeners {
  private readonly byPath = new Map<string, Entry[]>()
  private readonly queue: (() => void)[] = []
  private running = false

  paths = (): IterableIterator<string> => this.byPath.keys()
  has = (path: string): boolean => this.byPath.has(path)

  add(listener: Listener): void {
    const entry: Entry = { ...listener, last: undefined, view: undefined }
    this.byPath.set(listener.path, [...(this.byPath.get(listener.path) ?? []), entry])
  }

  remove(path: string, matches: (listener: Listener) => boolean): Listener[] {
    const entries = this.byPath.get(path) ?? []
    const left = entries.filter((entry) => !matches(entry))
    if (left.length) this.byPath.set(path, left)
    else this.byPath.delete(path)
    return entries.filter(matches)
  }

  update(parts: Iterable<Part>): void {
    for (const { path, view } of parts) if (view !== undefined) this.updatePath(path, view)
    this.run()
  }

  private updatePath(path: string, view: MaybeValue): void {
    const entries = this.byPath.get(path)
    if (!entries) return
    for (const event of ORDER)
      for (const entry of entries) {
        if (entry.event !== event || entry.view === view) continue
        entry.view = view
        const value = entry.limit === undefined ? view : firstChildren(view, entry.limit)
        const { last } = entry
        if (last === value) continue
        entry.last = value
        for (const [at, item] of event === 'value'
          ? changedValue(last, value)
          : changedChildren(event, last ?? null, value))
          this.queue.push(() => {
            // a handler that ran before may have removed this one
            if (this.byPath.get(path)?.includes(entry)) entry.tell(at ? `${path}/${at}` : path, item)
          })
      }
  }

  /** A handler may itself write or listen: what follows from that is told after what is waiting. */
  private run(): void {
    if (this.running) return
    this.running = true
    for (let next = this.queue.shift(); next; next = this.queue.shift()) {
      try {
        next()
      } catch (error) {
        // one broken handler must not keep the news from the others
        throwLater(error)
      }
    }
    this.running = false
  }
}

type Told = readonly [key: string, value: MaybeValue]

const changedValue = (last: MaybeValue | undefined, value: MaybeValue): Told[] =>
  last !== undefined && isSame(last, value) ? [] : [['', value]]

function changedChildren(event: DatabaseEvent, last: MaybeValue, value: MaybeValue): Told[] {
  const source = event === 'child_removed' ? last : value
  const changed = Object.keys(isBranch(source) ? source : {}).filter((key) => {
    const before = valueAt(last, [key])
    const after = valueAt(value, [key])
    if (before === after) return false
    if (event === 'child_removed') return after === null
    return event === 'child_added' ? before === null : before !== null && !isSame(before, after)
  })
  return sortKeys(changed).map((key) => [key, valueAt(source, [key])])
}
