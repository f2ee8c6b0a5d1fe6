import { Enum, type EnumItem, type EnumOf } from '~/util/enum'
import { isObject, isString } from '~/util/value'
import type { LocalNotification, NotificationRequest, TimerNotificationRequest } from './localNotification'
import { toNavTarget, urlFromNavTarget } from './navLink'

export interface NotificationTypeItem extends EnumItem {
  readonly channelId: string
  /** Of the Android channel; further settings pass on to the system. */
  readonly channelConfig: {
    readonly channelName: string
    readonly vibrate?: boolean
    readonly [setting: string]: unknown
  }
  readonly soundName?: string
  toNotification(request: TimerNotificationRequest): LocalNotification
}

const alert = ({ key, date, title, message, repeatType, time }: NotificationRequest): LocalNotification => ({
  id: key,
  date,
  title,
  message,
  repeatType,
  time,
  playSound: true,
  autoCancel: true,
  allowWhileIdle: true,
})
const field = (record: unknown, name: string) => (isObject(record) ? record[name] : undefined)
const text = (record: unknown, name: string) => [field(record, name)].find(isString)

const types: Record<string, Omit<NotificationTypeItem, 'key'>> = {
  REMINDER: {
    channelId: 'reminder',
    channelConfig: { channelName: 'Reminders', vibrate: true },
    toNotification: (request) => ({
      ...alert(request),
      title: request.title ?? 'Reminder',
      subject: {
        familyKey: text(request.userInfo?.reminder, 'familyKey'),
        childKey: text(request.userInfo?.reminder, 'childKey'),
      },
      userInfo: withHomeUrl(request.userInfo),
    }),
  },
  UNSTOPPED_TIMER: {
    channelId: 'unstoppedTimer',
    channelConfig: { channelName: 'Forgotten timers', vibrate: true },
    toNotification: (request) => ({
      ...alert(request),
      title: request.title ?? request.timerTitle,
      subject: toTimerSubject(request.userInfo),
      userInfo: withEditorUrl(request.userInfo),
    }),
  },
  TIMER: {
    channelId: 'timer',
    channelConfig: { channelName: 'Running timers', vibrate: false },
    toNotification({ key, date, title, message, userInfo }) {
      const beginDt = field(userInfo?.unstoppedTimer, 'beginDt')
      const when = typeof beginDt === 'number' || beginDt instanceof Date ? new Date(beginDt) : undefined
      return {
        id: key,
        date,
        title,
        message,
        when,
        showChronometer: !!when,
        ongoing: true,
        autoCancel: false,
        userInfo: withEditorUrl(userInfo),
      }
    },
  },
}

/** The kinds of local notification, each with a channel of its own on Android. */
export const NotificationType: EnumOf<NotificationTypeItem> = Enum.of(
  Object.entries(types).map(([key, attributes]) => ({ [key]: attributes })),
  (Item) => Object.keys(types).map((key) => new Item(key)),
)

/** Derived, not drawn: whoever stops the timer after a restart must still find its notification. */
export const toTimerNotificationKey = (key: string): string => `${key}.timer`

/** What stands in Android's tray for as long as the timer runs. */
export const toTimerNotification = ({
  key,
  timerTitle,
  timerMessage,
  userInfo,
}: TimerNotificationRequest): NotificationRequest => ({
  key: toTimerNotificationKey(key),
  title: timerTitle,
  message: timerMessage,
  userInfo,
})

/** Leads to the home screen of the reminder's baby, which shows the message once more. */
export function withHomeUrl(userInfo: Record<string, unknown> = {}): Record<string, unknown> {
  const { reminder, toast } = userInfo
  const params = { childKey: field(reminder, 'childKey'), familyKey: field(reminder, 'familyKey'), toast }
  return { url: urlFromNavTarget({ routeName: 'child/activity', params }), ...userInfo }
}

function toTimerSubject(userInfo: Record<string, unknown> = {}) {
  const params = toNavTarget(field(userInfo.unstoppedTimer, 'navTarget'))?.params
  return { familyKey: text(params, 'familyKey'), timerTrackKey: text(params, 'trackKey') }
}

/** Leads to the editor in which the timer can be stopped. */
const withEditorUrl = (userInfo: Record<string, unknown> = {}) => ({
  url: urlFromNavTarget(toNavTarget(field(userInfo.unstoppedTimer, 'navTarget'))),
  ...userInfo,
})
