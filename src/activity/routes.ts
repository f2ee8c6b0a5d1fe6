/*
 * Maps the paths of the activity tab, its editors and the selection screens to functions that
 * import a screen's module on demand and pick one named export from it. Importing this table loads
 * no screen code; that happens when a loader is called. The table is spread into the registry in
 * src/app/features.ts together with those of the other features.
 */
import type { Screens } from '~/router/screens'

/**
 * Several paths can share a module, which is why each loader names its export: mealScreens gives
 * FeedSolidScreen for '/activity/feed/solid' and ParentFeedScreen for '/parent/activity/feed'.
 * `satisfies` checks the entries but keeps the exact paths in the type of the table, and the check
 * against AllScreens in features.ts builds on those. A path must stand in one feature's table
 * only: in the spread there, the later entry would silently replace the earlier one.
 */
export const screens = {
  '/activity': () => import('./home/ActivityScreen').then((m) => m.ActivityScreen),
  '/select/child': () => import('~/kit/profile').then((m) => m.SelectChildScreen),
  '/select/trackType': () => import('./home/SelectTrackTypeScreen').then((m) => m.SelectTrackTypeScreen),
  '/select/trackTypeForGroup': () =>
    import('./home/SelectTrackTypeScreen').then((m) => m.SelectTrackTypeForGroupScreen),
  '/account/family/trackConfig': () =>
    import('./trackConfig/FamilyTrackConfigScreen').then((m) => m.FamilyTrackConfigScreen),
  '/activity/todaySummary': () => import('./home/TodaySummaryScreen').then((m) => m.TodaySummaryScreen),
  '/activity/diaper': () => import('./editors/DiaperScreen').then((m) => m.DiaperScreen),
  '/activity/album': () => import('./editors/AlbumScreen').then((m) => m.AlbumScreen),
  '/activity/feed/bottle': () => import('./editors/feed/FeedBottleScreen').then((m) => m.FeedBottleScreen),
  '/activity/feed/breast': () => import('./editors/feed/FeedBreastScreen').then((m) => m.FeedBreastScreen),
  '/activity/feed/combo': () => import('./editors/feed/FeedComboScreen').then((m) => m.FeedComboScreen),
  '/activity/feed/solid': () => import('./editors/meal/mealScreens').then((m) => m.FeedSolidScreen),
  '/activity/grow': () => import('./editors/GrowScreen').then((m) => m.GrowScreen),
  '/activity/grow/milestone': () => import('./editors/GrowMilestoneScreen').then((m) => m.GrowMilestoneScreen),
  '/activity/medical/medicine': () => import('./editors/medicalScreens').then((m) => m.MedicalMedicineScreen),
  '/activity/medical/vaccine': () => import('./editors/MedicalVaccineScreen').then((m) => m.MedicalVaccineScreen),
  '/activity/pump': () => import('./editors/pump/PumpScreen').then((m) => m.PumpScreen),
  '/activity/routine': () => import('./editors/routineScreens').then((m) => m.RoutineScreen),
  '/activity/sleep': () => import('./editors/sleep/sleepScreens').then((m) => m.SleepScreen),
  '/parent/activity/drink': () => import('./editors/ParentDrinkScreen').then((m) => m.ParentDrinkScreen),
  '/parent/activity/feed': () => import('./editors/meal/mealScreens').then((m) => m.ParentFeedScreen),
  '/parent/activity/medical': () => import('./editors/medicalScreens').then((m) => m.ParentMedicalScreen),
  '/parent/activity/mood': () => import('./editors/ParentMoodScreen').then((m) => m.ParentMoodScreen),
  '/parent/activity/note': () => import('./editors/ParentNoteScreen').then((m) => m.ParentNoteScreen),
  '/parent/activity/routine': () => import('./editors/routineScreens').then((m) => m.ParentRoutineScreen),
  '/parent/activity/sleep': () => import('./editors/sleep/sleepScreens').then((m) => m.ParentSleepScreen),
} satisfies Screens
