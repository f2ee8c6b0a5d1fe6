import type { Screens } from '~/router/screens'

export const screens: Screens = {
  '/account/family/trackConfig': () => import('./trackConfig/FamilyTrackConfigScreen').then((m) => m.FamilyTrackConfigScreen),
  '/activity/diaper': () => import('./DiaperScreen').then((m) => m.DiaperScreen),
}
