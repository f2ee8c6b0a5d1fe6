import type { Screens } from '~/router/screens'

/** For who isn't signed in. */
const authScreens: Screens = {
  '/auth/onboard': () => import('./welcome/OnboardScreen').then((m) => m.OnboardScreen),
  '/auth/registerLogIn': () => import('./signIn/RegisterLogInScreen').then((m) => m.RegisterLogInScreen),
  '/auth/logIn': () => import('./signIn/LogInScreen').then((m) => m.LogInScreen),
  '/auth/register': () => import('./signIn/RegisterScreen').then((m) => m.RegisterScreen),
  '/auth/register/join': () => import('./signIn/RegisterFamilyInviteSelfScreen').then((m) => m.RegisterFamilyInviteSelfScreen),
  '/auth/resetPassword': () => import('./signIn/ResetPasswordScreen').then((m) => m.ResetPasswordScreen),
}

/** What a new user is asked after signing up. */
const postAuthScreens: Screens = {}

export const screens: Screens = { ...authScreens, ...postAuthScreens }
