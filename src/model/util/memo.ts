import { named } from '~/client/log'
import { assert } from '~/util/assert'
import { isAbsent, isPresent } from '~/util/maybe'

const log = named('model/util/memo')

interface Node {
  readonly map: Map<unknown, Node>
  value: unknown
}
// names the getter; it is never called from here
type Getter = (...args: never[]) => unknown

export interface Memo {
  /**
   * One object per owner, getter and arguments: `return memo(() => new X(key), this, this.child, key)`. The getter that
   * calls it must state its return type.
   */
  <T>(make: (() => T) | T, owner: object, getter: Getter, ...args: unknown[]): T
  /** Forgets the object and gives it back. */
  delete(owner: object, getter: Getter, ...args: unknown[]): unknown
  entries(): [path: unknown[], value: unknown][]
}

const newNode = (): Node => ({ map: new Map(), value: undefined })

export function newMemoFn(): Memo {
  const rootz = new WeakMap<object, Node>()
  const ownerz = new Set<WeakRef<object>>()

  function nodeOf(owner: object, path: readonly unknown[]): Node {
    let node = rootz.get(owner)
    if (!node) {
      node = newNode()
      rootz.set(owner, node)
      ownerz.add(new WeakRef(owner))
    }
    for (const key of path) {
      const next: Node = node.map.get(key) ?? newNode()
      node.map.set(key, next)
      node = next
    }
    return node
  }

  function memo<T>(make: (() => T) | T, owner: object, getter: Getter, ...args: unknown[]): T {
    assert(owner, 'model is required')
    assert(getter, 'fn is required')
    const node = nodeOf(owner, [getter, ...args])
    const isNew = isAbsent(node.value)
    if (isNew) node.value = typeof make === 'function' ? (make as () => T)() : make
    log.debug(`memo ${isNew ? 'create' : 'get'} ${getter.name} ${args.join(',')}`)
    return node.value as T
  }

  return Object.assign(memo, {
    delete(owner: object, getter: Getter, ...args: unknown[]) {
      const node = nodeOf(owner, [getter, ...args])
      const { value } = node
      node.value = undefined
      return value
    },
    entries() {
      const found: [unknown[], unknown][] = []
      const walk = (node: Node, path: unknown[]) => {
        if (isPresent(node.value)) found.push([path, node.value])
        for (const [key, next] of node.map) walk(next, [...path, key])
      }
      for (const ref of ownerz) {
        const owner = ref.deref()
        const root = owner && rootz.get(owner)
        if (root) walk(root, [])
        else ownerz.delete(ref)
      }
      return found
    },
  })
}

export const memo: Memo = newMemoFn()

/** Makes such getters: `one = oneOf(this)`, then `child = this.one((key: string) => new Child(key))`. */
export const oneOf =
  (owner: object) =>
  <A extends unknown[], T>(make: (...args: A) => T): ((...args: A) => T) => {
    const getter = (...args: A): T => memo(() => make(...args), owner, getter, ...args)
    // the log tells it by the field that it becomes; looked up once, since getters are called all the time
    const findName = () => {
      const name = Object.entries(owner).find(([, value]) => value === getter)?.[0]
      Object.defineProperty(getter, 'name', { value: name })
      return name
    }
    return Object.defineProperty(getter, 'name', { configurable: true, get: findName })
  }
