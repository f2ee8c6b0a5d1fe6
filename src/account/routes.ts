/*
 * Maps each path of the account pages to a function that imports the screen's module and picks the
 * component out of it. Nothing is loaded until the router calls that function, so a page costs
 * nothing before it is first opened. Paths that show the same screen share one function, and the
 * two sheets that confirm a removal come from one module.
 */
import type { Screens } from '~/router/screens'

/**
 * One page under three paths, one for each set of tabs: the usual ones, the pregnancy's and those
 * without profiles. The screen gets by with whichever navigation it is given.
 */
const accountTab = () => import('./tab/AccountScreen').then((m) => m.AccountScreen)
/**
 * Both paths to a child's profile open the same screen, so a change to it shows under either.
 */
const childProfile = () => import('./profile/FamilyChildScreen').then((m) => m.FamilyChildScreen)

/**
 * Checked against the router's type while the object keeps its own exact keys, so a component that
 * doesn't fit its path fails to compile. The two paths ending in stopTracking must stay equal to
 * what ActionRegistry builds from its kind: "child" gives /account/family/child/stopTracking.
 * Rename them in both places.
 */
export const screens = {
  '/account': accountTab,
  '/pregnancy/account': accountTab,
  '/noProfiles/account': accountTab,
  '/noProfiles/activity': () => import('./tab/NoProfilesScreen').then((m) => m.NoProfilesScreen),
  '/account/family': () => import('./family/FamilyScreen').then((m) => m.FamilyScreen),
  '/account/family/list': () => import('./family/FamilyListScreen').then((m) => m.FamilyListScreen),
  '/account/family/create': () => import('./profile/FamilyCreateScreen').then((m) => m.FamilyCreateScreen),
  '/account/family/user': () => import('./family/FamilyUserScreen').then((m) => m.FamilyUserScreen),
  '/account/family/userSelf': () => import('./profile/FamilyUserSelfScreen').then((m) => m.FamilyUserSelfScreen),
  '/account/family/child': childProfile,
  '/account/family/child/basic': childProfile,
  '/account/family/child/avatar': () =>
    import('./avatar/FamilyChildAvatarScreen').then((m) => m.FamilyChildAvatarScreen),
  '/account/family/child/stopTracking': () =>
    import('./profile/StopTrackingSheet').then((m) => m.StopTrackingChildScreen),
  '/account/family/pregnancy': () => import('./profile/FamilyPregnancyScreen').then((m) => m.FamilyPregnancyScreen),
  '/account/family/pregnancy/stopTracking': () =>
    import('./profile/StopTrackingSheet').then((m) => m.StopTrackingPregnancyScreen),
  '/account/family/invite': () => import('./invite/FamilyInviteScreen').then((m) => m.FamilyInviteScreen),
  '/account/family/invitee': () => import('./invite/FamilyInviteSelfScreen').then((m) => m.FamilyInviteSelfScreen),
  '/account/settings': () => import('./settings/SettingsScreen').then((m) => m.SettingsScreen),
  '/account/settings/communication': () =>
    import('./settings/CommunicationPreferencesScreen').then((m) => m.CommunicationPreferencesScreen),
  '/account/user': () => import('./user/UserScreen').then((m) => m.UserScreen),
  '/account/user/delete': () => import('./user/UserDeleteScreen').then((m) => m.UserDeleteScreen),
  '/account/help': () => import('./help/HelpScreen').then((m) => m.HelpScreen),
  '/account/help/advanced': () => import('./help/SettingsAdvancedScreen').then((m) => m.SettingsAdvancedScreen),
  '/account/legal': () => import('./legal/LegalScreen').then((m) => m.LegalScreen),
  '/account/legal/software': () => import('./legal/LegalSoftwareScreen').then((m) => m.LegalSoftwareScreen),
  '/account/develop': () => import('./develop/DevelopScreen').then((m) => m.DevelopScreen),
  '/account/develop/impersonate': () =>
    import('./develop/DevelopImpersonateScreen').then((m) => m.DevelopImpersonateScreen),
  '/account/develop/log': () => import('./develop/DevelopLogScreen').then((m) => m.DevelopLogScreen),
  '/account/develop/metric': () => import('./develop/DevelopMetricScreen').then((m) => m.DevelopMetricScreen),
  '/account/develop/rateApp': () => import('./develop/DevelopRateAppScreen').then((m) => m.DevelopRateAppScreen),
  '/account/develop/watch': () => import('./develop/DevelopWatchScreen').then((m) => m.DevelopWatchScreen),
} satisfies Screens
