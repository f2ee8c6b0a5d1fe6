/** Who is signed in, and the ways to become so. */
export { AuthError, AuthHelper, type UserCredential } from './AuthHelper'
export { AuthProvider, type AuthState, NO_AUTH, useAuth } from './AuthProvider'
export { BlockedUserModel } from './BlockedUserModel'
export { validateInitialAuthState } from './initialAuthState'
