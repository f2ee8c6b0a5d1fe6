import type { Auth, Prefs } from '~/platform'

export type HasLoggedIn = Pick<Prefs, 'get' | 'set'>
const KEY = 'auth.hasLoggedIn'

export const rememberLogIn = (userPrefs: HasLoggedIn): Promise<void> => userPrefs.set(KEY, 'true')

/**
 * A phone keeps a sign-in beyond the app's removal. Whoever installs it anew starts signed out. Never fails: the app would
 * otherwise not start.
 */
export async function validateInitialAuthState(
  auth: Pick<Auth, 'signOut'>,
  userPrefs: Pick<HasLoggedIn, 'get'>,
): Promise<void> {
  const hasLoggedIn = await userPrefs.get(KEY).catch(() => null)
  if (hasLoggedIn !== 'true') await auth.signOut().catch(() => undefined)
}
