/** A value that may be absent in either way. */
export type Maybe<T> = T | null | undefined

export const isAbsent = (value: unknown): value is null | undefined => value === null || value === undefined
export const isPresent = <T>(value: Maybe<T>): value is T => !isAbsent(value)
