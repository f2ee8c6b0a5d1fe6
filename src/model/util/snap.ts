/** Functions over snapshots of the tree database. */
import type { DatabaseReference, DataSnapshot } from '~/platform'
import { isObject } from '~/util/value'

/** "/familyz/-Nk1": every key from the root down after a slash; '' for the root. */
export function path(ref: DatabaseReference): string {
  return ref.key === null ? '' : `${ref.parent ? path(ref.parent) : ''}/${ref.key}`
}

export function snapMap<R>(
  snapshot: DataSnapshot,
  fn: (child: DataSnapshot, at: { key: string; i: number }, parent: DataSnapshot) => R,
): R[] {
  const results: R[] = []
  snapshot.forEach((child) => {
    results.push(fn(child, { key: child.key ?? '', i: results.length }, snapshot))
  })
  return results
}

export const snapKeys = (snapshot: DataSnapshot): string[] => snapMap(snapshot, (_, { key }) => key)

/** @public */
export const snapHead = (snapshot: DataSnapshot): DataSnapshot | null => snapMap(snapshot, (child) => child)[0] ?? null

export const snapVal = (snapshot: DataSnapshot): unknown => snapshot.val()

/** The children's values; with a field name, each record gets its key there. */
export function snapVals(snapshot: DataSnapshot, keyField: string): Record<string, unknown>[]
export function snapVals(snapshot: DataSnapshot): unknown[]
export function snapVals(snapshot: DataSnapshot, keyField?: string): unknown[] {
  return snapMap(snapshot, (child, { key }) => {
    const value = child.val()
    return keyField ? { ...(isObject(value) ? value : {}), [keyField]: key } : value
  })
}
