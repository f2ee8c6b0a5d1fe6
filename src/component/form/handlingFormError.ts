import { error as logError } from '~/client/log'
import { FormError, type FormErrorMap } from '~/util/formError'
import { codeOf } from '~/util/toError'

type OnError = (formError: FormErrorMap) => unknown

/** Runs an action whose expected failures the user is told; others are also logged and passed on. */
export async function handlingFormError(fn: () => Promise<unknown>, onError?: OnError): Promise<void> {
  try {
    await fn()
  } catch (failure) {
    const formError = formErrorOf(failure)
    await onError?.(formError ?? { form: 'unknown' })
    if (formError) return
    logError(...describeFailure(failure))
    throw failure
  }
}

/** Nothing for a failure that the user can't do anything about. */
export function formErrorOf(failure: unknown): FormErrorMap | undefined {
  if (failure instanceof FormError) return failure.formError
  return codeOf(failure) === 'SQL_FULL' ? { form: 'diskFull' } : undefined
}

/** What a log line says of a failure: message, code, and the failure itself. */
export function describeFailure(failure: unknown): unknown[] {
  const { message, code } = (failure ?? {}) as { message?: unknown; code?: unknown }
  return [message, code, failure]
}
