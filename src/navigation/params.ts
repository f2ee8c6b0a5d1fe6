import type { Track, TrackGroupKey, TrackTypeKey } from '~/commons/types'

/** Every screen of the app by its route name, with what it is opened with. */
export interface RouteParams extends TabParams, PushParams, SheetParams, ModalParams, AuthParams, OnboardingParams {
  '/main/tracker': TabTarget<'/activity' | '/history' | '/trend' | '/account'>
  '/pregnancy': TabTarget<'/pregnancy/activity' | '/pregnancy/appointment' | '/pregnancy/account'>
  '/noProfiles': TabTarget<'/noProfiles/activity' | '/noProfiles/account'>
}
export type RouteName = keyof RouteParams

/** The three rows of tabs, one of which lies beneath everything else. */
export type TabHost = '/main/tracker' | '/pregnancy' | '/noProfiles'
/** One of the row's tabs; a profile alone is meant for the first. */
type TabTarget<T extends keyof TabParams> =
  { [K in T]: { screen: K; params?: TabParams[K] } }[T] | ProfileParams | undefined

export interface ProfileParams {
  childKey: string
  familyKey: string
}
/** As much of a profile as a title needs. */
export interface NamedProfile {
  readonly key: string
  readonly name?: string
}
export interface EditorParams extends ProfileParams {
  /** Absent: a new entry. */
  trackKey?: string | null
  /** The entry, where the caller has it: the sheet then opens filled in. */
  track?: Partial<Track>
  /** The unsaved form, in its stored form, of an editor that comes back after a restart. */
  form?: object | null
}
interface MilestoneEditorParams extends EditorParams {
  milestoneName?: string
}
/** What the frame that all editors share may find in its route. */
export interface AnyEditorParams extends MilestoneEditorParams, PregnancyEditorParams {}
interface PregnancyEditorParams extends EditorParams {
  /** The screen beneath then shows the week of the saved entry. */
  passBeginDtOnSave?: boolean
}
interface ReminderEditorParams {
  childKey?: string
  /** Absent: a new reminder. */
  reminderKey?: string
}
interface Subtitle {
  subtitle?: string | null
}
interface HistoryParams extends ProfileParams, Subtitle {}
export type GrowFieldKey = 'weight' | 'height' | 'headSize'
interface PageParams {
  path: string
  /** Set by the page itself. */
  navigationOptions?: object
}

export interface TabParams {
  '/activity': { childKey?: string; familyKey?: string; childKeySetAt?: number; toast?: string | null } | undefined
  /** An ISO text, cleared once the day is shown. */
  '/history': { selectedDate?: string } | undefined
  '/trend': undefined
  '/account': undefined
  '/pregnancy/activity': { childKey?: string; familyKey?: string; savedTrackBeginDt?: string } | undefined
  '/pregnancy/appointment': { savedTrackBeginDt?: Date | string } | undefined
  '/pregnancy/account': undefined
  '/noProfiles/activity': undefined
  '/noProfiles/account': undefined
}

export interface PushParams {
  '/account/develop': undefined
  '/account/develop/impersonate': undefined
  '/account/develop/log': undefined
  '/account/develop/metric': undefined
  '/account/develop/rateApp': undefined
  '/account/develop/watch': undefined
  /** Without `familyKey` the page finds the family itself. */
  '/account/family': { familyKey?: string; toast?: string | null } | undefined
  /** Without `childKey` it creates a profile, and without `familyKey` also a family where there is none. */
  '/account/family/child': { familyKey?: string; childKey?: string; createFirstChild?: boolean; title?: string }
  '/account/family/child/basic': ProfileParams & { basic?: boolean }
  '/account/family/create': undefined
  /** With `familyInviteKey` it shows the invitation. */
  '/account/family/invite': { familyKey?: string; familyInviteKey?: string } | undefined
  '/account/family/invitee': { familyKey?: string } | undefined
  '/account/family/list': { toast?: string | null } | undefined
  '/account/family/user': { familyKey?: string; userKey?: string } | undefined
  '/account/family/userSelf': { familyKey?: string; childKey?: string } | undefined
  '/account/family/pregnancy': { childKey?: string; familyKey?: string; title?: string } | undefined
  '/account/help': undefined
  '/account/help/advanced': undefined
  '/account/legal': undefined
  '/account/legal/software': undefined
  '/account/settings': undefined
  '/account/settings/communication': undefined
  '/account/user': undefined
  '/account/user/delete': undefined
  /** Without `trackKey` it shows the photo of an entry that isn't saved yet. */
  '/activity/photo': ProfileParams & { trackKey?: string; track?: Partial<Track> }
  '/activity/reminders': undefined
  '/history/album': HistoryParams & { trackTypeKey: TrackTypeKey }
  '/history/grow': { fieldKey?: GrowFieldKey } & Subtitle
  '/history/grow/milestone': HistoryParams & { trackTypeKey: TrackTypeKey }
  '/history/medical': HistoryParams & { trackGroupKey: TrackGroupKey; trackTypeKey: TrackTypeKey }
  '/history/notes': HistoryParams
  '/history/photos': HistoryParams
  '/history/parent/note': HistoryParams & { trackGroupKey: TrackGroupKey; trackTypeKey: TrackTypeKey }
  '/pregnancy/all-entries': ProfileParams
  '/dynamic/page': PageParams
  '/dynamic/lazy': { path: string }
  '/trend/detail': HistoryParams & {
    trendTypeKey: string
    trendTimePeriodKey: string
    viewTypeKey?: string
    title: string
  }
  '/trend/group': HistoryParams & { trendGroupKey: string; title: string }
}

interface TrackEditorRoutes {
  '/activity/album': EditorParams
  '/activity/diaper': EditorParams
  '/activity/feed/bottle': EditorParams
  '/activity/feed/breast': EditorParams
  '/activity/feed/combo': EditorParams
  '/activity/feed/solid': EditorParams
  '/activity/grow': EditorParams
  '/activity/grow/milestone': MilestoneEditorParams
  '/activity/medical/medicine': EditorParams
  '/activity/medical/vaccine': EditorParams
  '/parent/activity/drink': EditorParams
  '/parent/activity/feed': EditorParams
  '/parent/activity/medical': EditorParams
  '/parent/activity/mood': EditorParams
  '/parent/activity/note': EditorParams
  '/parent/activity/routine': EditorParams
  '/parent/activity/sleep': EditorParams
  '/activity/pump': EditorParams
  '/activity/routine': EditorParams
  '/activity/sleep': EditorParams
  '/pregnancy/activity/health': PregnancyEditorParams
  '/pregnancy/activity/medication': PregnancyEditorParams
  '/pregnancy/activity/symptoms': PregnancyEditorParams
  '/pregnancy/activity/mood': PregnancyEditorParams
  '/pregnancy/activity/note': PregnancyEditorParams
  '/pregnancy/appointment/edit': PregnancyEditorParams
}
export type TrackEditorRoute = keyof TrackEditorRoutes

interface ReminderEditorRoutes {
  '/activity/reminder': ReminderEditorParams | undefined
  '/activity/reminder/feedGapDay': ReminderEditorParams | undefined
  '/activity/reminder/pumpGapDay': ReminderEditorParams | undefined
  '/activity/reminder/sleepGapDay': ReminderEditorParams | undefined
  '/activity/reminder/customGapDay': ReminderEditorParams | undefined
}
export type ReminderEditorRoute = keyof ReminderEditorRoutes

export interface SheetParams extends TrackEditorRoutes, ReminderEditorRoutes {
  '/account/family/child/stopTracking': object | undefined
  '/account/family/pregnancy/stopTracking': object | undefined
  '/activity/todaySummary': undefined
  '/pregnancy/activity/select': ProfileParams
  '/pregnancy/select/allEntriesFilter': undefined
  '/activity/recurringReminders': {
    childKey?: string
    allowedReminderTypeWithChildKeyz: readonly { reminderType: { key: string }; childKey?: string }[]
  }
  '/select/child': { childKey?: string } | undefined
  '/select/historyFilter': undefined
  '/dynamic/slideup': PageParams
  '/dynamic/lazy-slideup': { path: string }
  '/select/picker': {
    data: readonly { label?: string | number | null; value: string | number }[]
    value?: string | number
    onChange(value: string | number): void
  }
  '/select/trackType': { trackTypeKeyz: readonly TrackTypeKey[]; onChange: (trackTypeKey: TrackTypeKey) => void }
  '/select/trackTypeForGroup': ProfileParams & { trackGroupKey: TrackGroupKey }
  '/history/timeline/selectBabyMenu': ProfileParams
}

export interface ModalParams {
  '/account/family/child/avatar': ProfileParams & { avatarPhotoUri: string }
  '/account/family/trackConfig': HistoryParams
  '/activity/share': { fileName: string; screenshot: { uri: string; width: number; height: number } }
}

export interface AuthParams {
  '/auth/onboard': undefined
  '/auth/logIn': undefined
  '/auth/register': undefined
  '/auth/register/join': undefined
  '/auth/registerLogIn': undefined
  '/auth/resetPassword': { email?: string } | undefined
}

/** These screens take their values from the onboarding provider, not from the route. */
export interface OnboardingParams {
  '/postAuth/family/create': undefined
  '/postAuth/family/invite': undefined
  '/postAuth/family/invitePrompt': undefined
  '/postAuth/family/join': undefined
  '/postAuth/family/notification': undefined
  '/postAuth/family/self/create': undefined
  '/postAuth/family/self/pregnancyPrompt': undefined
  '/postAuth/family/self/pregnancyConfirm': undefined
  '/postAuth/family/self/track': undefined
  '/postAuth/family/setupComplete': undefined
  '/postAuth/family/track': undefined
}
