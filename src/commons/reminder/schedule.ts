/** What a device hands to the back end, so that it is woken by Web Push while the app is closed. */
import type { TimePartial } from '~/util/date'
import type { Reminder } from './types'

export const MAX_ALERTS = 200
export const MAX_PLANS = 50

/** Everything that is to ring on one device; it replaces what the device handed in before. */
export interface Schedule {
  subscription: WebPushSubscription
  /** Tells apart the phones that run in one browser, which share a subscription. */
  device: string
  timeZone: string
  alerts: Alert[]
  plans: ReminderPlan[]
}

export interface WebPushSubscription {
  endpoint: string
  keys: { p256dh: string; auth: string }
}

export interface AlertNotification {
  id: string
  title: string
  body: string
  data: Record<string, unknown>
}

/** What an alert depends on: it ends with the profile, with the user's place in the family, and with the timer of that record. */
export interface AlertSubject {
  familyKey?: string
  childKey?: string
  timerTrackKey?: string
}

export interface Alert extends AlertSubject {
  notification: AlertNotification
  dueMs: number
  /** Again at this time of every following day. */
  daily?: TimePartial
}

/** A reminder that follows records, with all that its rule needs besides them. */
export interface ReminderPlan {
  reminder: Reminder
  familyKey: string
  childKey: string
  childName: string
  /** The kinds of record that count: those of the reminder's activity that the user has switched on. */
  trackTypeKeyz: readonly string[]
}

/** What a push carries. Page and service worker know an alert that has rung by its id and its time. */
export interface PushedAlert {
  device: string
  dueMs: number
  notification: AlertNotification
}
