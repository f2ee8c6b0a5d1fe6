/** The set with the key, or without it; the same set when nothing changes. One that loses its last key is empty, not null. */
export function setWith<Key extends string>(
  set: ReadonlySet<Key> | null | undefined,
  key: Key,
  on: boolean,
): ReadonlySet<Key> | null {
  if (!set) return on ? new Set([key]) : null
  if (set.has(key) === on) return set
  return on ? new Set([...set, key]) : new Set([...set].filter((other) => other !== key))
}
