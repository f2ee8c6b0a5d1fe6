import { createHash } from 'node:crypto'
import { dict } from '../../src/util/value'

/** A value as the tree keeps it: texts, numbers, flags and non-empty objects. Lists are objects with the keys 0, 1, 2 … */
export type Value = string | number | boolean | Branch
export interface Branch {
  [key: string]: Value
}
/** A value, or null where there is none. */
export type MaybeValue = Value | null

export class InvalidValue extends Error {}

/** Stands in for what only the server knows while a value is read. */
export interface ServerValues {
  now: number
  /** The number that is at this place below the value now, if there is one. */
  before(place: string[]): number | undefined
}

const MAX_DEPTH = 32
const MAX_KEY_BYTES = 768
const isTreeKey = (key: string): boolean =>
  key !== '' &&
  // biome-ignore lint/suspicious/noControlCharactersInRegex: control characters are what a key must not have
  !/[[\].#$/\u0000-\u001f\u007f]/.test(key) &&
  !/\p{Surrogate}/u.test(key) &&
  Buffer.byteLength(key) <= MAX_KEY_BYTES

/** The keys of a path, from the root. */
export function parsePath(path: unknown): string[] {
  if (typeof path !== 'string') throw new InvalidValue('a path must be a text')
  const keys = path.split('/').filter(Boolean)
  if (keys.length > MAX_DEPTH || !keys.every(isTreeKey)) throw new InvalidValue(`invalid path '${path.slice(0, 200)}'`)
  return keys
}

/** Takes what a client sent as the tree keeps it: no nulls, no empty objects, server values filled in, priorities dropped. */
export function toValue(raw: unknown, server: ServerValues, place: string[] = []): MaybeValue {
  if (raw === null || raw === undefined) return null
  if (typeof raw === 'string' || typeof raw === 'boolean') return raw
  if (typeof raw === 'number') {
    if (!Number.isFinite(raw)) throw new InvalidValue('a number is too large')
    return raw
  }
  if (typeof raw !== 'object') throw new InvalidValue('not a value')
  if (place.length > MAX_DEPTH) throw new InvalidValue('nested too deeply')
  const entries = Object.entries(raw as Record<string, unknown>)
  if (Object.hasOwn(raw, '.sv')) return serverValue((raw as Record<string, unknown>)['.sv'], server, place)
  if (Object.hasOwn(raw, '.value')) return toValue((raw as Record<string, unknown>)['.value'], server, place)
  const branch = dict<Value>()
  let filled = false
  for (const [key, child] of entries) {
    if (key === '.priority') continue
    if (!isTreeKey(key)) throw new InvalidValue(`invalid key '${key.slice(0, 200)}'`)
    const value = toValue(child, server, [...place, key])
    if (value === null) continue
    branch[key] = value
    filled = true
  }
  return filled ? branch : null
}

function serverValue(name: unknown, server: ServerValues, place: string[]): Value {
  if (name === 'timestamp') return server.now
  const step = typeof name === 'object' && name !== null && 'increment' in name ? name.increment : undefined
  if (typeof step !== 'number' || !Number.isFinite(step)) throw new InvalidValue('unknown server value')
  return (server.before(place) ?? 0) + step
}

export const isBranch = (value: MaybeValue | undefined): value is Branch => typeof value === 'object' && value !== null

/** What is at a place below a value. */
export function valueAt(value: MaybeValue, place: readonly string[]): MaybeValue {
  let at: MaybeValue = value
  for (const key of place) {
    if (!isBranch(at)) return null
    at = at[key] ?? null
  }
  return at
}

/** The value as plain data, in which objects with mostly the keys 0, 1, 2 … are lists again. */
export function toPlain(value: Value): unknown {
  if (!isBranch(value)) return value
  const keys = Object.keys(value)
  const list = keys.every((key) => /^(0|[1-9]\d{0,8})$/.test(key)) && Math.max(...keys.map(Number)) < 2 * keys.length
  if (list) {
    const items: unknown[] = []
    for (const key of keys) items[Number(key)] = toPlain(value[key] as Value)
    return Array.from(items, (item) => item ?? null)
  }
  return dict(keys.map((key) => [key, toPlain(value[key] as Value)] as const))
}

const asInteger = (key: string): number | null =>
  /^-?(0|[1-9]\d{0,9})$/.test(key) && Math.abs(Number(key)) <= 2_147_483_647 && key !== '-0' ? Number(key) : null

/** Key order of the tree: whole numbers first, by size, then texts. */
export function compareKeys(a: string, b: string): number {
  const left = asInteger(a)
  const right = asInteger(b)
  if (left !== null && right !== null) return left - right
  if (left !== null) return -1
  if (right !== null) return 1
  return a < b ? -1 : a > b ? 1 : 0
}

/** The hash by which a client's transaction tells which value it started from. */
export function hashOf(value: MaybeValue): string {
  if (value === null) return ''
  if (!isBranch(value)) return sha1(`${typeof value}:${typeof value === 'number' ? doubleBits(value) : value}`)
  return sha1(
    Object.keys(value)
      .sort(compareKeys)
      .map((key) => `:${key}:${hashOf(value[key] as Value)}`)
      .join(''),
  )
}

const sha1 = (text: string) => createHash('sha1').update(text).digest('base64')

function doubleBits(value: number): string {
  const bytes = Buffer.alloc(8)
  bytes.writeDoubleBE(value)
  return bytes.toString('hex')
}
