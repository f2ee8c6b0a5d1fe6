import type { ReactNode } from 'react'
import { translateRich } from '~/ui/translate'
import type { FormErrorMap } from '~/util/formError'

type Texts = { [field: string]: ReactNode }

/**
 * The texts of the errors, by the same keys. An element of a list ("times#2") takes the texts of its field. A screen that words its
 * errors itself names where, e.g. "screen.logIn".
 */
export function translateFormError(formError: FormErrorMap, screen?: string): Texts
export function translateFormError(
  formError: FormErrorMap | null | undefined,
  screen?: string,
): Texts | null | undefined
export function translateFormError(
  formError: FormErrorMap | null | undefined,
  screen?: string,
): Texts | null | undefined {
  if (!formError) return formError
  const table = screen ? `${screen}.error` : 'error'
  return Object.fromEntries(
    Object.entries(formError).flatMap(([key, code]) =>
      code ? [[key, toText(table, key.split('#')[0] ?? key, String(code))]] : [],
    ),
  )
}

function toText(table: string, field: string, code: string): ReactNode {
  const path = `${table}.${field}.${code}`
  const shared = field === 'form' ? undefined : translateRich(`${table}.*.${code}`)
  // a missing text shows as its path rather than as nothing
  return translateRich(path) ?? shared ?? path
}
