import type { Screens } from '~/router/screens'

export const screens = {
  '/pregnancy/activity': () => import('./week/PregnancyScreen').then((m) => m.PregnancyScreen),
  '/pregnancy/activity/select': () =>
    import('./week/PregnancyActivityMenuScreen').then((m) => m.PregnancyActivityMenuScreen),
  '/pregnancy/appointment': () =>
    import('./appointment/PregnancyAppointmentScreen').then((m) => m.PregnancyAppointmentScreen),
  '/pregnancy/all-entries': () =>
    import('./entries/PregnancyAllEntriesScreen').then((m) => m.PregnancyAllEntriesScreen),
  '/pregnancy/select/allEntriesFilter': () =>
    import('./entries/AllEntriesFilterScreen').then((m) => m.AllEntriesFilterScreen),
  '/pregnancy/activity/health': () => import('./editors/PregnancyHealthScreen').then((m) => m.PregnancyHealthScreen),
  '/pregnancy/activity/medication': () => import('./editors/nameScreens').then((m) => m.PregnancyMedicinesScreen),
  '/pregnancy/activity/symptoms': () => import('./editors/nameScreens').then((m) => m.PregnancySymptomsScreen),
  '/pregnancy/activity/mood': () => import('./editors/moodAndNoteScreens').then((m) => m.PregnancyMoodScreen),
  '/pregnancy/activity/note': () => import('./editors/moodAndNoteScreens').then((m) => m.PregnancyNoteScreen),
  '/pregnancy/appointment/edit': () =>
    import('./editors/PregnancyAppointmentVisitScreen').then((m) => m.PregnancyAppointmentVisitScreen),
} satisfies Screens
