import type { Track, TrackGroupKey } from '~/commons/types'
import type { NavTarget } from '~/navigation/target'
import type { ImageLayer, ImagePropsOptions } from '~/track/types'
import type { Ui } from '~/ui/uiConfig'
import type { BeginEnd, TimePartial } from '~/util/date'

export const allReminderTypeKeyz = [
  'SIMPLE',
  'FEED_GAP_DAY',
  'SLEEP_GAP_DAY',
  'PUMP_GAP_DAY',
  'CUSTOM_GAP_DAY',
] as const
export type ReminderTypeKey = (typeof allReminderTypeKeyz)[number]
export type ScheduleTypeKey = 'FIXED' | 'WAKE_WINDOW'

/** What the user wants to be reminded of. Which fields count depends on the type. */
export interface Reminder {
  key?: string
  /** Absent in old records, which are one-time reminders. */
  type?: ReminderTypeKey
  disabled?: boolean

  /** One-time: when it was set, and when it fires. */
  beginDt?: Date
  endDt?: Date
  /** One-time: what it is about. */
  trackGroupKey?: TrackGroupKey | null

  childKey?: string
  /** As it was when the reminder was saved. */
  childName?: string
  familyKey?: string
  name?: string | null
  /** Feed and pump: from the start of the latest one, in ms. */
  duration?: number
  /** The night; the reminder's day lies between its end and its begin. */
  nightBeginEnd?: BeginEnd<TimePartial>

  scheduleTypeKey?: ScheduleTypeKey
  scheduleTimePartialz?: TimePartial[]
  /** In ms: from the start of the day to the first nap, then after each nap. */
  sleepGapDurationz?: number[]

  notificationKey?: string
  notificationKeyz?: string[]
}

export interface ReminderDbObj {
  type?: string
  [field: string]: unknown
}

export interface ReminderNotification {
  date: Date
  key: string
  message: string
  /** Again every day at that time. */
  repeatType?: 'day'
  userInfo: { reminder: ReminderDbObj; toast: string }
}

/** The next time a reminder has in mind. */
export interface ReminderNext {
  dt: Date
  /** It has come, or passed. */
  after?: boolean
  type?: 'gap' | 'sleepGap' | 'night'
}

/** A reminder as a row of the list. */
export interface ReminderDetail {
  key: string | undefined
  label: string
  detail: string
  disabled?: boolean
  name?: string | null
  getImageProps: (ui: Ui, options?: ImagePropsOptions) => ImageLayer[]
}

export interface ReminderDetailOptions {
  childz?: readonly unknown[] | null
  /** The newest first; absent when the profile or the activity is gone. */
  trackz?: readonly Track[]
}
export interface ReminderSectionNext {
  body: string
  key: string
  name?: string
  navTarget: NavTarget
}
