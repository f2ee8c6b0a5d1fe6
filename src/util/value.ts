import { Decimal } from './decimal'
import { isAbsent, isPresent, type Maybe } from './maybe'

export type Dict<T> = { [key: string]: T }

/** An object without prototype: a food that somebody named "constructor" or "__proto__" is then a key like any other. */
export function dict<T>(entries: Iterable<readonly [string, T]> = []): Dict<T> {
  const result = Object.create(null) as Dict<T>
  for (const [key, value] of entries) result[key] = value
  return result
}

export const isString = (value: unknown): value is string => typeof value === 'string'

/** An object that is neither null nor a list. */
export const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** True for an absent value, an empty text, list, map or set, and an object without fields. */
export function isEmpty(value: unknown): boolean {
  if (isAbsent(value) || value === '') return true
  if (Array.isArray(value)) return value.length === 0
  if (value instanceof Map || value instanceof Set) return value.size === 0
  return isObject(value) && !(value instanceof Date) && !Decimal.is(value) && Object.keys(value).length === 0
}

/**
 * Deep equality in which absent fields, undefined and null are one and the same: a form that was stored and read back
 * would otherwise look changed. Amounts compare by value, dates by instant, sets by members.
 */
export function isEqual(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true
  if (isAbsent(a)) return isAbsent(b)
  if (typeof a !== 'object' || typeof b !== 'object' || b === null) return false
  if (a instanceof Date || b instanceof Date) return a instanceof Date && b instanceof Date && +a === +b
  if (Decimal.is(a) || Decimal.is(b)) return Decimal.is(a) && Decimal.is(b) && a.eq(b)
  if (a instanceof Set || b instanceof Set)
    return a instanceof Set && b instanceof Set && a.size === b.size && [...a].every((item) => b.has(item))
  if (a instanceof Map || b instanceof Map)
    return (
      a instanceof Map &&
      b instanceof Map &&
      a.size === b.size &&
      [...a].every(([key, value]) => b.has(key) && isEqual(value, b.get(key)))
    )
  if (Array.isArray(a) || Array.isArray(b))
    return Array.isArray(a) && Array.isArray(b) && a.length === b.length && a.every((item, i) => isEqual(item, b[i]))
  const left = a as Record<string, unknown>
  const right = b as Record<string, unknown>
  for (const key of Object.keys(left)) if (!isEqual(left[key], own(right, key))) return false
  for (const key of Object.keys(right)) if (!Object.hasOwn(left, key) && isPresent(right[key])) return false
  return true
}

export function isEqualOmit(
  a: object | null | undefined,
  b: object | null | undefined,
  ...names: readonly (string | readonly string[])[]
): boolean {
  const left = names.flat()
  return isEqual(a && omit(a, left), b && omit(b, left))
}

/** A copy that is independent at the top level, which is all that callers change in place. */
export function clone<T>(value: T): T {
  if (Array.isArray(value)) return [...value] as T
  if (value instanceof Date) return new Date(value) as T
  if (value instanceof Set) return new Set(value) as T
  if (value instanceof Map) return new Map(value) as T
  if (!isObject(value)) return value
  return Object.assign(Object.create(Object.getPrototypeOf(value)), value)
}

export function pick<T extends object, K extends keyof T>(record: T, names: readonly K[]): Pick<T, K>
export function pick(record: object, names: readonly string[]): Record<string, unknown>
export function pick(record: object, names: readonly PropertyKey[]): object {
  return Object.fromEntries(
    names
      .filter((name) => Object.hasOwn(record, name))
      .map((name) => [name, (record as Record<PropertyKey, unknown>)[name]]),
  )
}

export function omit<T extends object>(record: T, names: readonly string[]): Partial<T> {
  return Object.fromEntries(Object.entries(record).filter(([name]) => !names.includes(name))) as Partial<T>
}

export function mapValues<T, R>(
  record: Dict<T> | { readonly [key: string]: T },
  fn: (value: T, key: string) => R,
): Dict<R> {
  return dict(Object.entries(record).map(([key, value]) => [key, fn(value, key)] as const))
}

/** Texts of digits count as their number, an absent value as 0. */
export function clamp(value: number | string | null | undefined, low: number, high: number): number {
  const number = Number(value ?? 0)
  return Math.min(Math.max(Number.isNaN(number) ? 0 : number, low), high)
}

function choose<T>(values: readonly Maybe<T>[], better: (a: T, b: T) => boolean): T | undefined {
  let best: T | undefined
  for (const value of values) if (isPresent(value) && (best === undefined || better(value, best))) best = value
  return best
}

/** The least of the given values; absent ones are ignored. @public */
export const minOf = <T>(...values: Maybe<T>[]): T | undefined => choose(values, (a, b) => a < b)
/** The greatest of the given values; absent ones are ignored. */
export const maxOf = Object.assign(<T>(...values: Maybe<T>[]): T | undefined => choose(values, (a, b) => a > b), {
  numeric: (...values: Maybe<number>[]): number | undefined => choose(values, (a, b) => a > b),
})

const own = (record: Record<string, unknown>, key: string) => (Object.hasOwn(record, key) ? record[key] : undefined)
