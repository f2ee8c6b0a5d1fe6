import { type Mailed, platform, type ServiceError } from '~/platform'
import { retryBackoff } from '~/util/async'
import { FormError } from '~/util/formError'
import { codeOf } from '~/util/toError'
import { isObject, omit } from '~/util/value'
import { tagErrorLog, tagWarn } from './crash'
import { firebase } from './firebase'
import { dlog, named } from './log'

export interface CallOptions {
  /** Tries once more after a second when the failure may pass. */
  retry?: boolean
  /** Who the caller takes for the signed-in user; only for failure reports. */
  userKey?: string | null
}

const log = named('client/cloudfn')
const diagnostics = dlog('client/cloudfn')
const appCallable = platform.kuvi.buildVariant === 'debug' ? 'appDev' : 'app'

const RETRYABLE = [
  'aborted',
  'cancelled',
  'unavailable',
  'permission-denied',
  'unauthenticated',
  'data-loss',
  'internal',
  'resource-exhausted',
  'unknown',
]
const DISCONNECTED = ['aborted', 'cancelled', 'deadline-exceeded', 'unavailable']

export const isRetryable = (error: unknown): boolean => RETRYABLE.includes(codeOf(error) ?? '')

export const toFormError = (error: unknown): FormError | undefined =>
  DISCONNECTED.includes(codeOf(error) ?? '') ? new FormError({ form: 'disconnectedNetwork' }, error) : undefined

export function newAppCallable({ retry }: CallOptions = {}): (payload: unknown) => Promise<{ data: unknown }> {
  const callable = firebase.callable(appCallable)
  return retry
    ? (payload) => retryBackoff(() => callable(payload), { retries: 1, delay: 1000, retryIf: isRetryable })
    : callable
}

/** Asks the back end for an action. Coded failures become form errors that a screen can show. */
export async function call(action: string, args?: Record<string, unknown>, opts: CallOptions = {}): Promise<unknown> {
  const line = `${action}(${JSON.stringify(args) ?? ''})`
  log.debug(line)
  diagnostics(line)
  // crash reports never receive an address; the key of an invitation is one in disguise
  tagErrorLog(`cloudfn ${action}(${JSON.stringify(omit(args ?? {}, ['email', 'familyInviteKey']))})`)
  try {
    const { data } = await newAppCallable(opts)({ action, ...args })
    log.debug(`${line}...done`)
    diagnostics(`${line}...done`)
    return data
  } catch (error) {
    if (codeOf(error) === undefined) throw error
    throw toFormError(error) ?? serverError(action, line, error as ServiceError, opts)
  }
}

function serverError(action: string, line: string, error: ServiceError, opts: CallOptions): FormError {
  // it was withdrawn while the invited looked at it
  if (action === '/familyInvite/join' && error.code === 'not-found') return new FormError({ form: 'inviteGone' }, error)
  const formError = new FormError({ form: 'serverError' }, error)
  // an expected answer, which sign-in shows beside the address
  const details = error.details
  if (action === '/familyInvite/find' && isObject(details) && details.email === 'accountExists') return formError
  log.error(line, error.message, error.code, error)
  formError.message = `cloudfn.call('${action}') error: ${error.message}`
  if (error.code === 'permission-denied')
    formError.message += ` userKey: ${firebase.auth.currentUser?.uid ?? null} (opts.userKey: ${opts.userKey ?? null})`
  tagWarn(formError)
  return formError
}

export const familyDeleteChild = (childKey: string, familyKey: string) =>
  call('/family/childz/delete', { childKey, familyKey })
export const familyDetachUser = (familyKey: string, userKey: string) =>
  call('/family/detachUser', { familyKey, userKey })
/** Takes the normalised address and name. */
export const familyInviteCreate = (email: string, familyKey: string, name: string) =>
  call('/familyInvite/create', { email, familyKey, name }) as Promise<Mailed | null>
export const familyInviteDelete = (familyInviteKey: string, familyKey: string) =>
  call('/familyInvite/delete', { familyInviteKey, familyKey })
/** True when an invitation for the address waits. */
export const familyInviteFind = (email: string) => call('/familyInvite/find', { email })
export const familyInviteJoin = (familyKey: string) => call('/familyInvite/join', { familyKey, multiFamily: true })

export interface FamilyTrackzSync {
  nextSyncKey: string
  /** Stored records and deletions by record key. */
  trackz: Record<string, Record<string, unknown>>
  /** The run of the server that answers; nothing from one that keeps no list of them. */
  start?: string
  /** One that it was asked with and no longer knows: it went back to a copy, and gives all that it has. */
  lostStart?: string
}
export const familyTrackzSync2 = (
  familyKey: string,
  prevSyncKey: string | null | undefined,
  { serverRunz, ...opts }: CallOptions & { serverRunz?: readonly string[] } = {},
) =>
  call(
    '/family/trackz/sync2',
    { familyKey, prevSyncKey, ...(serverRunz?.length ? { startz: serverRunz } : {}) },
    { ...opts, retry: true },
  ) as Promise<FamilyTrackzSync>
export const userDelete = () => call('/user/delete', {}) as Promise<{ deleted?: boolean } | null>
