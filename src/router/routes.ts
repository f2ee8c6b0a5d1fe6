/** Every screen above the tabs: how it comes, and what its header says where the screen doesn't say it itself. */
import type { StackNavigationOptions } from '@react-navigation/stack'
import type { ModalParams, PushParams, SheetParams } from '~/navigation/params'

export interface RouteEntry {
  presentation: 'push' | 'sheet' | 'modal'
  /** They win over the screen's own. */
  options?: StackNavigationOptions
  initialParams?: object
}
type Own = Omit<RouteEntry, 'presentation'>

const titled = (title: string, options?: StackNavigationOptions): Own => ({ options: { title, ...options } })
const headerless: Own = { options: { headerShown: false } }
const own: Own = {}

const pushed: Record<keyof PushParams, Own> = {
  '/account/develop': titled('Develop'),
  '/account/develop/impersonate': titled('Impersonate User'),
  '/account/develop/log': titled('Logs'),
  '/account/develop/metric': titled('Analytics'),
  '/account/develop/rateApp': titled('Rate App Prompt'),
  '/account/develop/watch': titled('Watch'),
  '/account/family': titled('Family'),
  '/account/family/child': own,
  '/account/family/child/basic': { initialParams: { basic: true } },
  '/account/family/create': titled('Add Family'),
  '/account/family/invite': titled('Add Caregiver', { headerRight: () => null }),
  '/account/family/invitee': titled('Family Invitation'),
  '/account/family/list': titled('Family'),
  '/account/family/user': titled('Caregiver'),
  '/account/family/userSelf': titled('Profile', { gestureEnabled: false }),
  '/account/family/pregnancy': own,
  '/account/help': titled('Help'),
  '/account/help/advanced': titled('Advanced Settings'),
  '/account/legal': titled('Legal'),
  '/account/legal/software': titled('Open Source Software'),
  '/account/settings': titled('Settings'),
  '/account/settings/communication': titled('Communication preferences'),
  '/account/user': titled('Email & password'),
  '/account/user/delete': own,
  '/activity/photo': own,
  '/activity/reminders': own,
  '/history/album': own,
  '/history/grow': own,
  '/history/grow/milestone': own,
  '/history/medical': own,
  '/history/notes': own,
  '/history/photos': own,
  '/history/parent/note': own,
  '/pregnancy/all-entries': headerless,
  '/dynamic/page': headerless,
  '/dynamic/lazy': headerless,
  '/trend/detail': own,
  '/trend/group': own,
}

const sheets: Record<keyof SheetParams, Own> = {
  '/account/family/child/stopTracking': own,
  '/account/family/pregnancy/stopTracking': own,
  '/activity/album': own,
  '/activity/diaper': own,
  '/activity/feed/bottle': own,
  '/activity/feed/breast': own,
  '/activity/feed/combo': own,
  '/activity/feed/solid': own,
  '/activity/grow': own,
  '/activity/grow/milestone': own,
  '/activity/medical/medicine': own,
  '/activity/medical/vaccine': own,
  '/parent/activity/drink': own,
  '/parent/activity/feed': own,
  '/parent/activity/medical': own,
  '/parent/activity/mood': own,
  '/parent/activity/note': own,
  '/parent/activity/routine': own,
  '/parent/activity/sleep': own,
  '/activity/pump': own,
  '/activity/reminder': own,
  '/activity/reminder/feedGapDay': own,
  '/activity/reminder/pumpGapDay': own,
  '/activity/reminder/sleepGapDay': own,
  '/activity/reminder/customGapDay': own,
  '/activity/routine': own,
  '/activity/sleep': own,
  '/activity/todaySummary': own,
  '/pregnancy/activity/health': own,
  '/pregnancy/activity/medication': own,
  '/pregnancy/activity/select': own,
  '/pregnancy/activity/symptoms': own,
  '/pregnancy/activity/mood': own,
  '/pregnancy/activity/note': own,
  '/pregnancy/appointment/edit': own,
  '/pregnancy/select/allEntriesFilter': own,
  '/activity/recurringReminders': own,
  '/select/child': own,
  '/select/historyFilter': own,
  '/dynamic/slideup': own,
  '/dynamic/lazy-slideup': headerless,
  '/select/picker': own,
  '/select/trackType': own,
  '/select/trackTypeForGroup': own,
  '/history/timeline/selectBabyMenu': own,
}

const modals: Record<keyof ModalParams, Own> = {
  '/account/family/child/avatar': own,
  '/account/family/trackConfig': own,
  '/activity/share': own,
}

const entries = <P extends RouteEntry['presentation'], N extends string>(presentation: P, table: Record<N, Own>) =>
  Object.entries<Own>(table).map(([name, entry]) => [name as N, { presentation, ...entry }] as const)

export const routes: readonly (readonly [keyof PushParams | keyof SheetParams | keyof ModalParams, RouteEntry])[] = [
  ...entries('push', pushed),
  ...entries('sheet', sheets),
  ...entries('modal', modals),
]
