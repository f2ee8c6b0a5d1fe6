/** A value that may be absent in either way. */
export type Maybe<T> = T | null | undefined
