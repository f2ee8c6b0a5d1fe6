/** Who is signed in, for the whole app. */
import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react'
import { tagErrorLog } from '~/client/crash'
import { firebase } from '~/client/firebase'
import { dlog, named } from '~/client/log'
import { tagUser } from '~/client/tag'
import { forceRefreshUserToken } from '~/model/userModel/forceRefreshUserToken'
import * as appStateModule from '~/model/util/appState'
import { type Auth, type AuthUser, type Database, platform } from '~/platform'
import { BlockedUserModel } from './BlockedUserModel'
import { type HasLoggedIn, validateInitialAuthState } from './initialAuthState'

/** Signed out, as opposed to null: not yet known. */
export const NO_AUTH: { readonly userKey?: undefined } = Object.freeze({})
export type AuthState = null | typeof NO_AUTH | { readonly userKey: string }

interface AuthContextValue {
  readonly authState: AuthState
  /** Null while signed out or not yet known. */
  readonly userKey: string | null
}
const AuthContext = createContext<AuthContextValue | null>(null)

export function useAuth(): AuthContextValue {
  const value = useContext(AuthContext)
  if (!value) throw new Error('useAuth must be used within an AuthProvider')
  return value
}

type AppStateEvents = Pick<typeof appStateModule, 'on' | 'off'>
export interface AuthOptions {
  appState: AppStateEvents
  userPrefs: Pick<HasLoggedIn, 'get'>
}

export function AuthProvider({ children, opts }: { children?: ReactNode; opts?: Partial<AuthOptions> }) {
  const [authState, setAuthState] = useState<AuthState>(null)
  const { appState = appStateModule, userPrefs = platform.prefs } = opts ?? {}
  useEffect(() => watchAuth(firebase, { appState, userPrefs }, setAuthState), [appState, userPrefs])
  const value = useMemo(() => ({ authState, userKey: authState?.userKey ?? null }), [authState])
  return <AuthContext value={value}>{children}</AuthContext>
}

interface Services {
  readonly auth: Auth
  readonly database: Database
}

/** Reports every change of the sign-in. Returns the function that ends this. */
export function watchAuth(
  { auth, database }: Services,
  { appState, userPrefs }: AuthOptions,
  report: (authState: AuthState) => void,
): () => void {
  const blockedUser = new BlockedUserModel(auth, database)
  const offs: (() => void)[] = [() => blockedUser.off()]
  let ended = false

  const onAuth = (user: AuthUser | null) => {
    if (ended) return
    const userKey = user?.uid ?? null
    log.debug('onAuth', userKey)
    diagnostics('onAuth', userKey)
    tagErrorLog(`RootAuthRouter.authState ${userKey?.slice(-6) ?? null}`)
    tagUser(userKey)
    // the phone may be lost, and its reminders have the baby's name; they ring again once their user's data are open
    if (userKey === null) platform.notifications.setMuted(true).catch((error) => log.error('setMuted', error))
    report(userKey === null ? NO_AUTH : { userKey })
  }
  // also finds out whether the account was blocked or deleted while the app was away
  const onAppState = (state: appStateModule.AppState) => {
    if (state !== 'foreground') return
    void platform.host.afterFirstScreen().then(() => {
      if (!ended) void forceRefreshUserToken(auth.currentUser)
    })
  }

  // reports begin after this check: it may end a sign-in that the phone has restored, which must never show
  void validateInitialAuthState(auth, userPrefs).then(() => {
    if (ended) return
    offs.push(auth.onAuthStateChanged(onAuth), () => appState.off('change', onAppState))
    appState.on('change', onAppState)
    blockedUser.on()
  })
  return () => {
    ended = true
    for (const off of offs) off()
  }
}

const log = named('onboard/AuthStateProvider')
const diagnostics = dlog('onboard/AuthStateProvider')
