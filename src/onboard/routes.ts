/*
 * Ties each path of the sign-in and onboarding area to a function that imports its screen module
 * on demand and resolves to the component itself, so a module is loaded when its loader is called.
 * The satisfies clause checks every entry against Screens while the literal paths stay known as
 * keys. Two paths may share a module and pick different exports: /postAuth/family/self/track and
 * /postAuth/family/track both load CreateTrackConfigScreen.
 */
import type { Screens } from '~/router/screens'

/** For who isn't signed in. */
const authScreens = {
  '/auth/onboard': () => import('./welcome/OnboardScreen').then((m) => m.OnboardScreen),
  '/auth/registerLogIn': () => import('./signIn/RegisterLogInScreen').then((m) => m.RegisterLogInScreen),
  '/auth/logIn': () => import('./signIn/LogInScreen').then((m) => m.LogInScreen),
  '/auth/register': () => import('./signIn/RegisterScreen').then((m) => m.RegisterScreen),
  '/auth/register/join': () =>
    import('./signIn/RegisterFamilyInviteSelfScreen').then((m) => m.RegisterFamilyInviteSelfScreen),
  '/auth/resetPassword': () => import('./signIn/ResetPasswordScreen').then((m) => m.ResetPasswordScreen),
} satisfies Screens

/** What a new user is asked after signing up. */
const postAuthScreens = {
  '/postAuth/family/create': () => import('./screen/CreateFamilyScreen').then((m) => m.CreateFamilyScreen),
  '/postAuth/family/invite': () => import('./screen/FamilyInviteScreen').then((m) => m.FamilyInviteScreen),
  '/postAuth/family/invitePrompt': () =>
    import('./screen/FamilyInvitePromptScreen').then((m) => m.FamilyInvitePromptScreen),
  '/postAuth/family/join': () => import('./screen/FamilyInviteSelfScreen').then((m) => m.FamilyInviteSelfScreen),
  '/postAuth/family/notification': () =>
    import('./screen/CreateNotificationScreen').then((m) => m.CreateNotificationScreen),
  '/postAuth/family/self/create': () => import('./screen/CreateSelfScreen').then((m) => m.CreateSelfScreen),
  '/postAuth/family/self/pregnancyConfirm': () =>
    import('./screen/PregnancyConfirmScreen').then((m) => m.PregnancyConfirmScreen),
  '/postAuth/family/self/pregnancyPrompt': () =>
    import('./screen/PregnancyPromptScreen').then((m) => m.PregnancyPromptScreen),
  '/postAuth/family/self/track': () =>
    import('./screen/CreateTrackConfigScreen').then((m) => m.CreateSelfTrackConfigScreen),
  '/postAuth/family/setupComplete': () => import('./screen/SetupCompleteScreen').then((m) => m.SetupCompleteScreen),
  '/postAuth/family/track': () => import('./screen/CreateTrackConfigScreen').then((m) => m.CreateTrackConfigScreen),
} satisfies Screens

/**
 * In a spread the later map wins without a warning, so a path must not stand in both. The prefixes
 * /auth/ and /postAuth/ keep the two sets of keys apart.
 */
export const screens = { ...authScreens, ...postAuthScreens }
