import { now } from '~/util/clock'
import { type MaybeValue, valueAt } from '~/util/treeValue'
import { isSame, isWithin, keysBelow, put } from './value'

/** A path and its value from now on. */
export type Change = readonly [path: string, value: MaybeValue]

export interface Write {
  /** As the server gets it. */
  readonly path: string
  readonly merge: boolean
  readonly data: MaybeValue
  /** What it makes of the local copy. */
  readonly changes: readonly Change[]
}

/** A part of the tree that somebody listens to, or read. */
export interface Part {
  readonly path: string
  /** What the server has, as far as we were told; undefined when it never told. */
  server: MaybeValue | undefined
  /** The same with the unsent writes upon it; undefined while not all of it is known. */
  view: MaybeValue | undefined
  /** When the server's value last changed here, by this device's clock. */
  heardDt?: number
  /** The server tells us every change. */
  live: boolean
}

/**
 * What this device knows of the tree, and the writes that the server hasn't confirmed. The writes lie upon the server's values,
 * so that a refused one leaves no trace. Every change gives the parts whose view it may have changed.
 */
export class LocalCopy {
  readonly parts = new Map<string, Part>()
  /** In the order in which they were made and must reach the server. */
  readonly writes: Write[] = []

  part(path: string): Part {
    const known = this.parts.get(path)
    if (known) return known
    let server: MaybeValue | undefined
    for (const part of this.parts.values())
      if (part.server !== undefined && isWithin(path, part.path)) {
        server = valueAt(part.server, keysBelow(path, part.path))
        if (part.live) break
      }
    const part: Part = { path, server, view: undefined, live: false }
    part.view = this.overlay(part)
    this.parts.set(path, part)
    return part
  }

  isLive(path: string): boolean {
    for (const part of this.parts.values()) if (part.live && isWithin(path, part.path)) return true
    return false
  }

  add(write: Write): Part[] {
    this.writes.push(write)
    const touched = this.touching(write.changes)
    for (const part of touched) part.view = apply(part.path, part.view, write.changes)
    return touched
  }

  /** The server has answered: an accepted write is now part of its values, a refused one never was. */
  settle(write: Write, accepted: boolean): Part[] {
    const index = this.writes.indexOf(write)
    if (index >= 0) this.writes.splice(index, 1)
    // where we listen, the server has told what became of the write; it may have consumed it at once
    const untold = accepted ? write.changes.filter(([path]) => !this.isLive(path)) : []
    return this.refresh(write.changes, untold)
  }

  receive(changes: readonly Change[]): Part[] {
    return this.refresh(changes, changes)
  }

  /** Takes what is known of a path away, e.g. because the right to read it has ended. */
  forget(path: string): void {
    this.parts.delete(path)
  }

  /** Called when the server's value of a part has changed. */
  protected news(_part: Part): void {}

  private refresh(touched: readonly Change[], news: readonly Change[]): Part[] {
    const parts = this.touching(touched)
    for (const part of parts) {
      const server = apply(part.path, part.server, news)
      if (server !== part.server) {
        part.server = server
        part.heardDt = now().getTime()
        this.news(part)
      }
      for (const [path] of touched) if (meets(path, part.path)) this.renew(part, path)
    }
    return parts
  }

  /** Puts the view right at one place only: with a long queue, each answer would else cost as much as the whole queue. */
  private renew(part: Part, changed: string): void {
    const path = isWithin(changed, part.path) ? changed : part.path
    const keys = keysBelow(path, part.path)
    if (part.view !== undefined && keys.length) {
      const next = this.overlay({ path, server: part.server === undefined ? undefined : valueAt(part.server, keys) })
      const view = next === undefined ? null : putNew(part.view, keys, next, new Set())
      // where nothing is left, a plain value may come to light that lay under it
      if (valueAt(view, keys.slice(0, -1)) !== null) {
        part.view = view
        return
      }
    }
    part.view = this.overlay(part)
  }

  protected overlay({ path, server }: Pick<Part, 'path' | 'server'>): MaybeValue | undefined {
    const changes: Change[] = []
    for (const write of this.writes)
      for (const change of write.changes) if (meets(change[0], path)) changes.push(change)
    return apply(path, server, changes)
  }

  private touching(changes: readonly Change[]): Part[] {
    return [...this.parts.values()].filter((part) => changes.some(([path]) => meets(path, part.path)))
  }
}

const meets = (a: string, b: string) => isWithin(a, b) || isWithin(b, a)

/** The value at a path after changes anywhere in the tree. What isn't known stays so until a change covers all of it. */
export function apply(path: string, value: MaybeValue | undefined, changes: readonly Change[]): MaybeValue | undefined {
  const own = new Set<object>()
  let result = value
  for (const [changed, next] of changes) {
    if (isWithin(path, changed)) result = valueAt(next, keysBelow(path, changed))
    else if (result !== undefined && isWithin(changed, path))
      result = putNew(result, keysBelow(changed, path), next, own)
  }
  return result
}

/** The same object when it changes nothing, so that nobody looks for a difference. */
const putNew = (value: MaybeValue, keys: string[], next: MaybeValue, own: Set<object>) =>
  isSame(valueAt(value, keys), next) ? value : put(value, keys, next, own)
