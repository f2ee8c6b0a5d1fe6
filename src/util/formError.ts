import { isAbsent } from './maybe'
import { isEmpty } from './value'

export { isEmpty }

/**
 * Field to error code. "form" stands for the whole form, "name#2" for an element of a list, and ".inline" marks errors
 * that show beside their fields only.
 */
export type FormErrorMap = { [field: string]: string | boolean | undefined }

/** An expected failure that the user can act on. */
export class FormError extends Error {
  readonly formError: FormErrorMap
  override readonly cause: unknown

  constructor(formError: FormErrorMap, cause?: unknown) {
    super(`FormError ${JSON.stringify({ formError, ...describe(cause) })}`)
    this.name = 'FormError'
    this.formError = formError
    this.cause = cause
  }

  get isEmpty(): boolean {
    return isEmpty(this.formError)
  }
}

export const hasError = (formError: object | null | undefined): boolean =>
  !!formError && Object.keys(formError).some((field) => field !== '.inline')

/** Whether the screen's error header shows. The mark may have become a text on the way, so any true value counts. */
export const hasScreenError = (formError: { readonly [field: string]: unknown } | null | undefined): boolean =>
  hasError(formError) && !formError?.['.inline']

export function setErrorInline<T extends FormErrorMap | null | undefined>(formError: T): T {
  if (formError) formError['.inline'] = true
  return formError
}

/** Of which fields an error speaks, by its code, where that is more than the one that it stands beside: a length is that of both ends. */
export type ErrorFieldz = { readonly [code: string]: readonly string[] }

/**
 * Of the errors that a stored record has after a change, those that the change answers for: what wasn't wrong `before`, and what is
 * still wrong in a field that was changed. Any other would keep people from saving a note because of a time that they never touched.
 */
export function errorsOfChange(
  errors: FormErrorMap | null | undefined,
  before: FormErrorMap | null | undefined,
  isChanged: (field: string) => boolean,
  errorFieldz: ErrorFieldz = {},
): FormErrorMap {
  const counts = ([field, code]: [string, FormErrorMap[string]]) =>
    code !== before?.[field] || (errorFieldz[String(code)] ?? [field]).some(isChanged)
  return Object.fromEntries(Object.entries(errors ?? {}).filter(counts))
}

function describe(cause: unknown) {
  if (isAbsent(cause)) return undefined
  return cause instanceof Error
    ? { cause: `${cause.name}: ${cause.message}`, causeStack: cause.stack }
    : { cause: String(cause) }
}
