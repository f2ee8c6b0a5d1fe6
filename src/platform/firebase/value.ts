import { dict } from '~/util/value'
import { sha1 } from './sha1'

/** A value as the tree keeps it: texts, numbers, flags and non-empty objects. Lists are objects with the keys 0, 1, 2 … Never changed in place. */
export type Value = string | number | boolean | Branch
export interface Branch {
  [key: string]: Value
}
/** A value, or null where there is none. */
export type MaybeValue = Value | null

export const SERVER_TIMESTAMP = Object.freeze({ '.sv': 'timestamp' })

export const isBranch = (value: unknown): value is Branch => typeof value === 'object' && value !== null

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

export function valueAt(value: MaybeValue, keys: readonly string[]): MaybeValue {
  let at = value
  for (const key of keys) {
    if (!isBranch(at) || !Object.hasOwn(at, key)) return null
    at = at[key] as Value
  }
  return at
}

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

function asInteger(key: string): number | null {
  // most keys end in a letter, which is seen faster than the whole pattern
  if (key.charCodeAt(key.length - 1) > 57 || !/^-?0*\d{1,10}$/.test(key)) return null
  const number = Number(key)
  return number >= -2_147_483_648 && number <= 2_147_483_647 ? number : null
}

/** The keys of the children in the order of the tree: whole numbers first, by size, then texts. */
export const sortedKeys = (value: MaybeValue | undefined): string[] =>
  isBranch(value) ? sortKeys(Object.keys(value)) : []

export function sortKeys(keys: readonly string[]): string[] {
  const numbers: [string, number][] = []
  const texts: string[] = []
  for (const key of keys) {
    const number = asInteger(key)
    if (number === null) texts.push(key)
    else numbers.push([key, number])
  }
  numbers.sort(([a, left], [b, right]) => left - right || a.length - b.length)
  return [...numbers.map(([key]) => key), ...texts.sort()]
}

/** Its first children in key order, as a query limits them. */
export function firstChildren(value: MaybeValue, limit: number): MaybeValue {
  if (!isBranch(value) || Object.keys(value).length <= limit) return value
  const keys = sortedKeys(value).slice(0, limit)
  return dict(keys.map((key) => [key, value[key] as Value] as const))
}

/** The value as plain data of the caller's own, in which objects with mostly the keys 0, 1, 2 … are lists again. */
export function toPlain(value: MaybeValue): unknown {
  if (!isBranch(value)) return value
  const keys = Object.keys(value)
  const isList = keys.every((key) => /^(0|[1-9]\d{0,8})$/.test(key)) && Math.max(...keys.map(Number)) < 2 * keys.length
  if (!isList) return dict(keys.map((key) => [key, toPlain(value[key] as Value)] as const))
  const items: unknown[] = []
  for (const key of keys) items[Number(key)] = toPlain(value[key] as Value)
  return Array.from(items, (item) => item ?? null)
}

/** The hash by which the server can tell that the local copy is up to date, or which value a transaction started from. */
export function hashOf(value: MaybeValue): string {
  if (value === null) return ''
  if (!isBranch(value)) return sha1(`${typeof value}:${typeof value === 'number' ? doubleBits(value) : value}`)
  return sha1(
    sortedKeys(value)
      .map((key) => `:${key}:${hashOf(value[key] as Value)}`)
      .join(''),
  )
}

function doubleBits(value: number): string {
  const view = new DataView(new ArrayBuffer(8))
  view.setFloat64(0, value)
  return view.getBigUint64(0).toString(16).padStart(16, '0')
}
