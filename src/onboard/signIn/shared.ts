interface Shared {
  email?: string | null
  name?: string | null
}

/** What was typed on one sign-in screen, for the next: in memory only. */
export const signInShared: Shared = {}

/** Null clears a field. */
export const setShared = (values: Shared): void => void Object.assign(signInShared, values)
