import type { Screens } from '~/router/screens'

export const screens: Screens = {
  '/account/family/invite': () => import('~/onboard/screen/account/FamilyInviteScreen').then((m) => m.FamilyInviteScreen),
  '/account/family/invitee': () => import('~/onboard/screen/account/FamilyInviteSelfScreen').then((m) => m.FamilyInviteSelfScreen),
}
