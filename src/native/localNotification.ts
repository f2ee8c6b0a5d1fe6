import type { AlertSubject } from '~/commons/reminder/schedule'
import type { ServiceNotification } from '~/platform'
import type { TimePartial } from '~/util/date'

/** What callers ask for. */
export interface NotificationRequest {
  key: string
  date?: Date
  title?: string
  message?: string
  /** "day" comes again at the same local time until it is cancelled. */
  repeatType?: 'day'
  /** That local time, where `date` may be another one: the first day's, if the clocks skip it. */
  time?: TimePartial
  userInfo?: Record<string, unknown>
}
export interface TimerNotificationRequest extends NotificationRequest {
  timerTitle?: string
  timerMessage?: string
}

/** A notification in the app's own words. */
export interface LocalNotification {
  id?: string
  title?: string
  message?: string
  channelId?: string
  playSound?: boolean
  soundName?: string
  /** "private", "public" or "secret". */
  visibility?: string
  /** The time it shows, and where a chronometer counts from. */
  when?: Date
  showChronometer?: boolean
  /** Older name of `showChronometer`. */
  usesChronometer?: boolean
  /** Can't be swiped away. */
  ongoing?: boolean
  autoCancel?: boolean
  smallIcon?: string
  largeIcon?: string
  /** Fires on time even while the phone dozes. */
  allowWhileIdle?: boolean
  date?: Date
  repeatType?: 'day'
  time?: TimePartial
  subject?: AlertSubject
  userInfo?: Record<string, unknown>
}

const visibilities = ['private', 'public', 'secret'] as const

/** The notification as the phone's service takes it. */
export function toServiceNotification(local: LocalNotification): ServiceNotification {
  const { playSound, soundName, visibility, when } = local
  return {
    id: local.id ?? '',
    title: local.title || 'Notification',
    body: local.message ?? '',
    data: toPropertyList(local.userInfo ?? {}),
    android: {
      channelId: local.channelId ?? '',
      importance: 'high',
      visibility: visibilities.find((known) => known === visibility) ?? 'private',
      showTimestamp: true,
      pressAction: { id: 'default', launchActivity: 'default' },
      ...(playSound && soundName && { sound: soundName }),
      ...given({
        timestamp: when?.getTime(),
        showChronometer: local.showChronometer ?? local.usesChronometer,
        ongoing: local.ongoing,
        autoCancel: local.autoCancel,
        smallIcon: local.smallIcon,
        largeIcon: local.largeIcon,
        allowWhileIdle: local.allowWhileIdle,
      }),
    },
    ...(playSound && { ios: { sound: soundName || 'default' } }),
  }
}

/** Only what a notification's payload can hold: nothing absent, dates and amounts as texts. */
export function toPropertyList(record: Record<string, unknown>): Record<string, unknown> {
  return JSON.parse(JSON.stringify(record, (_, value) => value ?? undefined))
}

const given = <T extends object>(record: T) =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as Partial<T>
