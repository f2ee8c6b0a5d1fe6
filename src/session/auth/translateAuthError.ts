import type { ReactNode } from 'react'
import { translateRich } from '~/ui/translate'
import type { FormErrorMap } from '~/util/formError'

/** The texts of the errors as a screen words them: its own under the prefix, e.g. "screen.logIn". */
export function translateAuthError(formError: FormErrorMap, prefix?: string): { [field: string]: ReactNode }
export function translateAuthError(
  formError: FormErrorMap | null | undefined,
  prefix?: string,
): { [field: string]: ReactNode } | null | undefined
export function translateAuthError(
  formError: FormErrorMap | null | undefined,
  prefix?: string,
): { [field: string]: ReactNode } | null | undefined {
  if (!formError) return formError
  const start = prefix ? `${prefix}.` : ''
  return Object.fromEntries(
    Object.entries(formError).map(([field, code]) => {
      const path = `${start}error.${field}.${code}`
      const shared = field === 'form' ? undefined : translateRich(`${start}error.*.${code}`)
      // a missing text shows as its path rather than as nothing
      return [field, translateRich(path) ?? shared ?? path]
    }),
  )
}
