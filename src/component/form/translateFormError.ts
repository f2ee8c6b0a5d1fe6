import type { ReactNode } from 'react'
import { translateRich } from '~/ui/translate'
import type { FormErrorMap } from '~/util/formError'

/** The texts of the errors, by the same keys. An element of a list ("times#2") takes the texts of its field. */
export function translateFormError(formError: FormErrorMap): { [field: string]: ReactNode }
export function translateFormError(
  formError: FormErrorMap | null | undefined,
): { [field: string]: ReactNode } | null | undefined
export function translateFormError(
  formError: FormErrorMap | null | undefined,
): { [field: string]: ReactNode } | null | undefined {
  if (!formError) return formError
  return Object.fromEntries(
    Object.entries(formError).flatMap(([key, code]) =>
      code ? [[key, toText(key.split('#')[0] ?? key, String(code))]] : [],
    ),
  )
}

function toText(field: string, code: string): ReactNode {
  const path = `error.${field}.${code}`
  const shared = field === 'form' ? undefined : translateRich(`error.*.${code}`)
  // a missing text shows as its path rather than as nothing
  return translateRich(path) ?? shared ?? path
}
