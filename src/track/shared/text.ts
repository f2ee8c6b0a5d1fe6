import { char } from '~/util/char'

type Part = string | false | null | undefined

const present = (parts: readonly Part[]): string[] => parts.filter((part): part is string => Boolean(part))

/** The present parts in one line: "Rash • Runny, Mushy • Green". */
export const joinLine = (...parts: Part[]): string => present(parts).join(`${char.nbsp}${char.bull} `)

/** A description, and the note below it; nothing when both are missing. */
export const joinNote = (description: Part, note: Part): string | undefined =>
  present([description, note]).join('\n') || undefined

export const joinComma = (...parts: Part[]): string => present(parts).join(', ')
