import type { BeginEnd, TimePartial } from '~/util/date'
import type { TrackGroupKey } from '../types'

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
  /** The user has switched its activity off for the baby: it is silent until that is on again. Only kept for what rings at fixed times. */
  isHidden?: boolean

  /** One-time: when it was set, and when it fires. */
  beginDt?: Date
  endDt?: Date
  /** One-time: what it is about. */
  trackGroupKey?: TrackGroupKey | null

  childKey?: string
  /** As it was when the reminder was saved; at fixed times, the present one. */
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
  /** Again every day at `time`. */
  repeatType?: 'day'
  time?: TimePartial
  userInfo: { reminder: ReminderDbObj; toast: string }
}

/** The next time a reminder has in mind. */
export interface ReminderNext {
  dt: Date
  /** It has come, or passed. */
  after?: boolean
  type?: 'gap' | 'sleepGap' | 'night'
}
