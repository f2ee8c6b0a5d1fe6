import type { Screens } from '~/router/screens'

export const screens: Screens = {
  '/account/family/invite': () => import('./invite/FamilyInviteScreen').then((m) => m.FamilyInviteScreen),
  '/account/family/invitee': () => import('./invite/FamilyInviteSelfScreen').then((m) => m.FamilyInviteSelfScreen),
}
