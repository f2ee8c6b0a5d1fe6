/** The values of the tree database, as far as the app and the server must agree on them to the letter. */
import { dict } from './value'

/** Texts, numbers, flags and non-empty objects. Lists are objects with the keys 0, 1, 2 … Never changed in place. */
export type Value = string | number | boolean | Branch
export interface Branch {
  [key: string]: Value
}
/** A value, or null where there is none. */
export type MaybeValue = Value | null

export const isBranch = (value: unknown): value is Branch => typeof value === 'object' && value !== null

/** What is at a place below a value. */
export function valueAt(value: MaybeValue, keys: readonly string[]): MaybeValue {
  let at = value
  for (const key of keys) {
    if (!isBranch(at) || !Object.hasOwn(at, key)) return null
    at = at[key] as Value
  }
  return at
}

/** The value as plain data of the caller's own, in which objects with mostly the keys 0, 1, 2 … are lists again. */
export function toPlain(value: MaybeValue): unknown {
  if (!isBranch(value)) return value
  const keys = Object.keys(value)
  const isList = keys.every((key) => /^(0|[1-9]\d{0,8})$/.test(key) && Number(key) < 2 * keys.length)
  if (!isList) return dict(keys.map((key) => [key, toPlain(value[key] as Value)] as const))
  const items: unknown[] = []
  for (const key of keys) items[Number(key)] = toPlain(value[key] as Value)
  return Array.from(items, (item) => item ?? null)
}

/** The order of the tree: whole numbers first, by size ("1" before "01"), then texts. */
export function compareKeys(a: string, b: string): number {
  const left = asInteger(a)
  const right = asInteger(b)
  if (left !== null && right !== null) return left - right || a.length - b.length
  if (left !== null) return -1
  if (right !== null) return 1
  return a < b ? -1 : a > b ? 1 : 0
}

/** Texts, which nearly all keys are, sort much faster by themselves. */
export const sortKeys = (keys: readonly string[]): string[] => [
  ...keys.filter((key) => asInteger(key) !== null).sort(compareKeys),
  ...keys.filter((key) => asInteger(key) === null).sort(),
]

/** The keys of the children, in order. */
export const sortedKeys = (value: MaybeValue | undefined): string[] =>
  isBranch(value) ? sortKeys(Object.keys(value)) : []

/**
 * Makes the hash that tells whether a local copy is up to date, or which value a transaction started from. `sha1` gives
 * Base64; each side brings the fastest that it has.
 */
export function createHashOf(sha1: (text: string) => string): (value: MaybeValue) => string {
  return function hashOf(value): string {
    if (value === null) return ''
    if (!isBranch(value)) return sha1(`${typeof value}:${typeof value === 'number' ? doubleBits(value) : value}`)
    return sha1(
      sortedKeys(value)
        .map((key) => `:${key}:${hashOf(value[key] as Value)}`)
        .join(''),
    )
  }
}

function asInteger(key: string): number | null {
  // most keys end in a letter, which is seen faster than the whole pattern
  if (key.charCodeAt(key.length - 1) > 57 || !/^-?0*\d{1,10}$/.test(key)) return null
  const number = Number(key)
  return number >= -2_147_483_648 && number <= 2_147_483_647 ? number : null
}

function doubleBits(value: number): string {
  const view = new DataView(new ArrayBuffer(8))
  view.setFloat64(0, value)
  return view.getBigUint64(0).toString(16).padStart(16, '0')
}
