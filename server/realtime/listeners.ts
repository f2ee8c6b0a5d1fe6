import { valueAt } from '../../src/util/treeValue'
import type { Change } from '../store/tree'

export interface Listener {
  readonly path: string
  /** Changes at or below the listener's path, made together, in order. */
  changed(changes: Change[]): void
}

interface Node {
  children: Map<string, Node>
  listeners: Set<Listener>
}
const node = (): Node => ({ children: new Map(), listeners: new Set() })

/** Who listens where. Finding those whom a change concerns costs its depth, not the number of listeners. */
export class Listeners {
  private readonly root = node()

  add(listener: Listener): void {
    let at = this.root
    for (const key of listener.path.split('/')) {
      let next = at.children.get(key)
      if (!next) {
        next = node()
        at.children.set(key, next)
      }
      at = next
    }
    at.listeners.add(listener)
  }

  remove(listener: Listener): void {
    const trail: [Node, string][] = []
    let at = this.root
    for (const key of listener.path.split('/')) {
      const next = at.children.get(key)
      if (!next) return
      trail.push([at, key])
      at = next
    }
    at.listeners.delete(listener)
    for (const [parent, key] of trail.reverse()) {
      const child = parent.children.get(key)
      if (!child || child.listeners.size || child.children.size) return
      parent.children.delete(key)
    }
  }

  tell(changes: Change[]): void {
    const told = new Map<Listener, Change[]>()
    const tell = (listener: Listener, change: Change) => {
      const list = told.get(listener)
      if (list) list.push(change)
      else told.set(listener, [change])
    }
    for (const change of changes) {
      const keys = change[0].split('/')
      let at: Node | undefined = this.root
      for (const key of keys) {
        at = at.children.get(key)
        if (!at) break
        for (const listener of at.listeners) tell(listener, change)
      }
      if (at) for (const child of at.children.values()) below(child, change, keys.length, tell)
    }
    for (const [listener, list] of told) listener.changed(list)
  }
}

/** Listeners deeper than the change see their own part of it. */
function below(
  at: Node,
  [path, value]: Change,
  depth: number,
  tell: (listener: Listener, change: Change) => void,
): void {
  for (const listener of at.listeners)
    tell(listener, [listener.path, valueAt(value, listener.path.split('/').slice(depth))])
  for (const child of at.children.values()) below(child, [path, value], depth, tell)
}
