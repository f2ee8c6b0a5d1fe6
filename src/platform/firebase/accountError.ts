import { codeOf } from '~/util/toError'
import type { ServiceError } from '../backend'
import { serviceError } from './error'

/** What the accounts service says, as the app's form errors know it. */
const CODES: { [message: string]: string } = {
  EMAIL_NOT_FOUND: 'user-not-found',
  USER_NOT_FOUND: 'user-not-found',
  INVALID_PASSWORD: 'wrong-password',
  // says neither which of the two was wrong, and the app blames the password in both cases
  INVALID_LOGIN_CREDENTIALS: 'wrong-password',
  MISSING_PASSWORD: 'wrong-password',
  INVALID_EMAIL: 'invalid-email',
  MISSING_EMAIL: 'invalid-email',
  EMAIL_EXISTS: 'email-already-in-use',
  // how the hosted accounts say that nobody may sign up
  ADMIN_ONLY_OPERATION: 'operation-not-allowed',
  USER_DISABLED: 'user-disabled',
  WEAK_PASSWORD: 'weak-password',
  PASSWORD_DOES_NOT_MEET_REQUIREMENTS: 'weak-password',
  TOO_MANY_ATTEMPTS_TRY_LATER: 'too-many-requests',
  RESET_PASSWORD_EXCEED_LIMIT: 'too-many-requests',
  CREDENTIAL_TOO_OLD_LOGIN_AGAIN: 'requires-recent-login',
  TOKEN_EXPIRED: 'user-token-expired',
  INVALID_ID_TOKEN: 'invalid-user-token',
  INVALID_REFRESH_TOKEN: 'invalid-user-token',
  INVALID_CUSTOM_TOKEN: 'invalid-custom-token',
  CREDENTIAL_MISMATCH: 'custom-token-mismatch',
}

/** The codes after which a session can't go on. */
const ENDED = new Set(
  ['user-not-found', 'user-disabled', 'user-token-expired', 'invalid-user-token'].map((code) => `auth/${code}`),
)
export const endsSession = (error: unknown): boolean => ENDED.has(codeOf(error) ?? '')

/** Of an answer like "WEAK_PASSWORD : Password should be at least 6 characters". */
export function accountError(message: unknown): ServiceError {
  const [name = '', ...details] = typeof message === 'string' ? message.split(' : ') : []
  const code = Object.hasOwn(CODES, name)
    ? CODES[name]
    : name
      ? name.toLowerCase().replaceAll('_', '-')
      : 'internal-error'
  return serviceError(
    `auth/${code}`,
    details.join(' : ') || name || 'the accounts service gave no answer that makes sense',
  )
}
