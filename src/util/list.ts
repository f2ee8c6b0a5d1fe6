import { isAbsent } from './maybe'

/** Order of code units, the same on every device whatever its language. */
export const compareText = (a: string, b: string): number => (a < b ? -1 : a > b ? 1 : 0)

/** Ascending order of any two values of one kind; lists compare element by element, absent values come last. */
export function compareValue(a: unknown, b: unknown): number {
  const noA = isAbsent(a)
  const noB = isAbsent(b)
  if (noA || noB) return Number(noA) - Number(noB)
  if (Array.isArray(a) && Array.isArray(b)) return compareList(a, b)
  const left = a as number
  const right = b as number
  return left < right ? -1 : left > right ? 1 : 0
}

export function compareList(a: readonly unknown[], b: readonly unknown[]): number {
  for (let i = 0; i < Math.min(a.length, b.length); i++) {
    const order = compareValue(a[i], b[i])
    if (order) return order
  }
  return a.length - b.length
}

/** A new list in ascending order of the key; items of equal key keep their order. */
export function sortBy<T>(list: Iterable<T>, keyFn: (item: T) => unknown): T[] {
  return Array.from(list, (item) => ({ item, key: keyFn(item) }))
    .sort((a, b) => compareValue(a.key, b.key))
    .map(({ item }) => item)
}

/** 0 to n - 1. */
export const range = (n: number): number[] => Array.from({ length: Math.max(0, n) }, (_, i) => i)

export const unique = <T>(list: Iterable<T>): T[] => [...new Set(list)]
