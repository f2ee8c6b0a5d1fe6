/*
 * Asks the auth service for a fresh ID token and throws it away; a missing network or account
 * passes silently, and other errors are only logged.
 */
import { named } from '~/client/log'
import type { AuthUser, ServiceError } from '~/platform'

const log = named('model/userModel')

/** Finds out whether the account still exists. Never fails. */
export async function forceRefreshUserToken(user: AuthUser | null | undefined): Promise<void> {
  try {
    await user?.getIdToken(true)
  } catch (error) {
    const { code = '' } = error as ServiceError
    if (!['auth/network-request-failed', 'auth/user-not-found'].includes(code)) log.warn('getIdToken', error)
  }
}
