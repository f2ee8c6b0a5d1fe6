/*
 * Tables that turn a failed operation's code into the field at fault and a short error code. The
 * same code may be answered differently by operation: a disabled account is an `email` error at
 * `logIn` but a `form` error at `reauthenticate`.
 */
import type { FormErrorMap } from '~/util/formError'

/**
 * `default` is required, so every operation has an answer for codes it doesn't list. Any other key
 * compiles, even a misspelt one.
 */
export type FormErrorByCode = { readonly [code: string]: FormErrorMap; readonly default: FormErrorMap }
/**
 * A name added here makes the compiler demand its table in `formErrorz`.
 */
export type Operation = 'logIn' | 'register' | 'resetPassword' | 'reauthenticate'

/**
 * Several operations share these objects, so they must not be changed in place.
 */
const disconnected = { form: 'disconnectedNetwork' }
const throttled = { form: 'throttled' }
/** Whoever runs the server lets nobody sign up any more. */
const closed = { form: 'closed' }
/**
 * `translateAuthError` looks this up as `error.email.invalid`, so renaming a code means renaming
 * its texts too.
 */
const invalidEmail = { email: 'invalid' }
// one answer for both: nobody may find out which addresses have an account
const wrongPassword = { 'auth/user-not-found': { password: 'wrong' }, 'auth/wrong-password': { password: 'wrong' } }

/** What the user is told, by operation and by the accounts service's code. */
export const formErrorz: { readonly [operation in Operation]: FormErrorByCode } = {
  logIn: {
    ...wrongPassword,
    'auth/invalid-email': invalidEmail,
    'auth/network-request-failed': disconnected,
    'auth/too-many-requests': throttled,
    'auth/user-disabled': { email: 'disabledAccount' },
    default: { form: 'default' },
  },
  register: {
    'auth/email-already-in-use': { email: 'accountExists' },
    'auth/invalid-email': invalidEmail,
    'auth/network-request-failed': disconnected,
    'auth/operation-not-allowed': closed,
    'auth/too-many-requests': throttled,
    'auth/unsupported-characters-password': { password: 'unsuportedCharacters' },
    'auth/weak-password': { password: 'weak' },
    default: { form: 'default' },
  },
  resetPassword: {
    'auth/invalid-email': invalidEmail,
    'auth/network-request-failed': disconnected,
    'auth/too-many-requests': throttled,
    'auth/user-not-found': { email: 'noAccount' },
    default: { form: 'default' },
  },
  reauthenticate: {
    ...wrongPassword,
    'auth/invalid-email': { form: 'invalid' },
    'auth/network-request-failed': disconnected,
    'auth/too-many-requests': throttled,
    'auth/user-disabled': { form: 'disabledAccount' },
    default: { form: 'serverError' },
  },
}
