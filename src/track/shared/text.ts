import { char } from '~/util/char'

type Maybe<T> = T | false | null | undefined

const present = (parts: readonly Maybe<string>[]): string[] => parts.filter((part): part is string => Boolean(part))

/** The present parts in one line: "Rash • Runny, Mushy • Green". */
export const joinLine = (...parts: Maybe<string>[]): string => present(parts).join(`${char.nbsp}${char.bull} `)

/** A description, and the note below it; nothing when both are missing. */
export const joinNote = (description: Maybe<string>, note: Maybe<string>): string | undefined => present([description, note]).join('\n') || undefined

export const joinComma = (...parts: Maybe<string>[]): string => present(parts).join(', ')
