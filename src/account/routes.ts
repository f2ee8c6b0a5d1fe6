import type { Screens } from '~/router/screens'

const accountTab = () => import('./tab/AccountScreen').then((m) => m.AccountScreen)

export const screens: Screens = {
  '/account': accountTab,
  '/pregnancy/account': accountTab,
  '/noProfiles/account': accountTab,
  '/noProfiles/activity': () => import('./tab/NoProfilesScreen').then((m) => m.NoProfilesScreen),
  '/account/family/invite': () => import('./invite/FamilyInviteScreen').then((m) => m.FamilyInviteScreen),
  '/account/family/invitee': () => import('./invite/FamilyInviteSelfScreen').then((m) => m.FamilyInviteSelfScreen),
  '/account/settings': () => import('./settings/SettingsScreen').then((m) => m.SettingsScreen),
}
