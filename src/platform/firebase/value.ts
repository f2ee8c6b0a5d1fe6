import { type Branch, createHashOf, isBranch, type MaybeValue, sortedKeys, type Value, valueAt } from '~/util/treeValue'
import { dict } from '~/util/value'
import { sha1 } from './sha1'

export const SERVER_TIMESTAMP = Object.freeze({ '.sv': 'timestamp' })

/** Takes what a caller gives as the tree keeps it; absent fields, nulls and empty objects are not there. */
export function toValue(raw: unknown): MaybeValue {
  if (raw === null || raw === undefined) return null
  if (typeof raw === 'string' || typeof raw === 'boolean') return raw
  if (typeof raw === 'number' && Number.isFinite(raw)) return raw
  if (typeof raw !== 'object') throw new Error(`the tree keeps no ${typeof raw} ${String(raw)}`)
  const { '.sv': serverValue, '.value': leaf } = raw as Record<string, unknown>
  if (serverValue === 'timestamp') return { ...SERVER_TIMESTAMP }
  if (leaf !== undefined) return toValue(leaf)
  const branch = dict<Value>()
  for (const [key, item] of Object.entries(raw)) {
    // hosted projects may still hold priorities from long ago
    const value = key === '.priority' ? null : toValue(item)
    if (value !== null) branch[checkKey(key)] = value
  }
  return isEmptyBranch(branch) ? null : branch
}

/** The value with the server's times filled in by an estimate, for the local copy. */
export function withTime(value: MaybeValue, time: number): MaybeValue {
  if (!isBranch(value)) return value
  if (value['.sv'] !== undefined) return time
  let result = value
  for (const key of Object.keys(value)) {
    const child = withTime(value[key] as Value, time) as Value
    if (child === value[key]) continue
    if (result === value) result = copy(value)
    result[key] = child
  }
  return result
}

/** The keys of a path joined by "/"; the root is the empty text. */
export function toPath(path: string): string {
  const keys = path.split('/').filter(Boolean)
  return (keys[0] === '.info' ? keys : keys.map(checkKey)).join('/')
}

function checkKey(key: string): string {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: control characters are what a key must not have
  if (key === '' || /[[\].#$/\u0000-\u001f\u007f]/.test(key)) throw new Error(`invalid key '${key}'`)
  return key
}

export const isWithin = (path: string, ancestor: string): boolean =>
  ancestor === '' || path === ancestor || path.startsWith(`${ancestor}/`)

/** The keys that lead from an ancestor down to a path. */
export const keysBelow = (path: string, ancestor: string): string[] =>
  path === ancestor ? [] : path.slice(ancestor === '' ? 0 : ancestor.length + 1).split('/')

/** The value with another one put at a place below it. Objects in `own` were made by the caller and are changed in place, so that many puts cost one copy. */
export function put(
  value: MaybeValue,
  keys: readonly string[],
  next: MaybeValue,
  own: Set<object>,
  depth = 0,
): MaybeValue {
  const key = keys[depth]
  if (key === undefined) return next
  if (next === null && valueAt(value, keys.slice(depth)) === null) return value
  let branch = isBranch(value) ? value : dict<Value>()
  if (!own.has(branch)) {
    branch = copy(branch)
    own.add(branch)
  }
  const child = put(branch[key] ?? null, keys, next, own, depth + 1)
  if (child === null) delete branch[key]
  else branch[key] = child
  return isEmptyBranch(branch) ? null : branch
}

const copy = (branch: Branch): Branch => Object.assign(dict<Value>(), branch)

function isEmptyBranch(branch: Branch): boolean {
  for (const _ in branch) return false
  return true
}

export function isSame(a: MaybeValue | undefined, b: MaybeValue | undefined): boolean {
  if (a === b) return true
  if (!isBranch(a) || !isBranch(b)) return false
  const keys = Object.keys(a)
  return keys.length === Object.keys(b).length && keys.every((key) => isSame(a[key], b[key]))
}

/** Its first children in key order, as a query limits them. */
export function firstChildren(value: MaybeValue, limit: number): MaybeValue {
  if (!isBranch(value) || Object.keys(value).length <= limit) return value
  const keys = sortedKeys(value).slice(0, limit)
  return dict(keys.map((key) => [key, value[key] as Value] as const))
}

export const hashOf = createHashOf(sha1)
