import { isObject } from '~/util/value'
import type { Auth } from '../backend'
import { serviceError } from './error'
import { asJson, callJson } from './http'

/** Longer than the service itself allows a call to take. */
const SILENCE_MS = 70_000
const BY_STATUS: { [status: number]: string } = {
  400: 'invalid-argument',
  401: 'unauthenticated',
  403: 'permission-denied',
  404: 'not-found',
  429: 'resource-exhausted',
  500: 'internal',
  501: 'unimplemented',
}

/** Functions of the back end. Failures carry the service's own code, "unavailable" also without a network. */
export const createCallable =
  (functions: string, auth: Auth) =>
  (name: string) =>
  async (payload: unknown): Promise<{ data: unknown }> => {
    const token = await auth.currentUser?.getIdToken().catch((error: { code?: string; message: string }) => {
      if (error.code === 'auth/network-request-failed') throw serviceError('unavailable', error.message)
      // the session has ended: the function itself says what it thinks of that
      return null
    })
    const answer = await callJson(`${functions}${name}`, asJson({ data: payload ?? null }, token), SILENCE_MS)
    if (!answer) throw serviceError('unavailable', "the back end can't be reached")
    const { error, result, data } = isObject(answer.body) ? answer.body : {}
    if (isObject(error)) {
      const status = typeof error.status === 'string' ? error.status : 'INTERNAL'
      throw serviceError(status.toLowerCase().replaceAll('_', '-'), String(error.message ?? status), error.details)
    }
    if (answer.status !== 200 || !isObject(answer.body))
      throw serviceError(BY_STATUS[answer.status] ?? 'unavailable', `answer ${answer.status}`)
    return { data: result === undefined ? data : result }
  }
