/*
 * Maps each path of the reminder feature to a function that imports its screen when called. The
 * check with satisfies holds the map to the Screens type and still keeps the exact paths, so a
 * navigation target needs its entry here.
 */
import type { Screens } from '~/router/screens'

export const screens = {
  '/activity/reminders': () => import('./list/ReminderListScreen').then((m) => m.ReminderListScreen),
  '/activity/recurringReminders': () =>
    import('./list/RecurringReminderListScreen').then((m) => m.RecurringReminderListScreen),
  '/activity/reminder': () => import('./simple/SimpleReminderScreen').then((m) => m.SimpleReminderScreen),
  '/activity/reminder/feedGapDay': () => import('./gap/gapScreens').then((m) => m.FeedGapDayReminderScreen),
  '/activity/reminder/pumpGapDay': () => import('./gap/gapScreens').then((m) => m.PumpGapDayReminderScreen),
  '/activity/reminder/sleepGapDay': () => import('./schedule/scheduleScreens').then((m) => m.SleepGapDayReminderScreen),
  '/activity/reminder/customGapDay': () =>
    import('./schedule/scheduleScreens').then((m) => m.CustomGapDayReminderScreen),
} satisfies Screens
