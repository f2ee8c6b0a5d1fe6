import type { Screens } from '~/router/screens'

export const screens: Screens = {
  '/activity': () => import('./home/ActivityScreen').then((m) => m.ActivityScreen),
  '/select/child': () => import('~/kit/profile').then((m) => m.SelectChildScreen),
  '/select/trackType': () => import('./home/SelectTrackTypeScreen').then((m) => m.SelectTrackTypeScreen),
  '/select/trackTypeForGroup': () =>
    import('./home/SelectTrackTypeScreen').then((m) => m.SelectTrackTypeForGroupScreen),
  '/account/family/trackConfig': () =>
    import('./trackConfig/FamilyTrackConfigScreen').then((m) => m.FamilyTrackConfigScreen),
  '/activity/todaySummary': () => import('./home/TodaySummaryScreen').then((m) => m.TodaySummaryScreen),
  '/activity/diaper': () => import('./editors/DiaperScreen').then((m) => m.DiaperScreen),
}
