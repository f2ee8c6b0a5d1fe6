import { named } from '~/client/log'
import { tagEvent } from '~/client/tag'
import type { ReminderPlan } from '~/commons/reminder/schedule'
import { type NotificationEvent, type PushObstacle, platform, type ServiceNotification } from '~/platform'
import { assert } from '~/util/assert'
import { now } from '~/util/clock'
import { clamp } from '~/util/value'
import { type NotificationRequest, type TimerNotificationRequest, toServiceNotification } from './localNotification'
import {
  NotificationType,
  type NotificationTypeItem,
  toTimerNotification,
  toTimerNotificationKey,
  withHomeUrl,
} from './notificationType'

export type { NotificationRequest, TimerNotificationRequest } from './localNotification'

const log = named('native/notification')
const isIos = platform.host.os === 'ios'
const service = platform.notifications
const PROMPTED_KEY = 'native.notification.prompted'

service.onEvent(onNotification)
if (!isIos)
  for (const type of NotificationType.all)
    createChannel(type).catch((error) => log.warn('createChannel', type.key, error))

/** A new key: the decimal text of a random whole number that fits the phone's own notification ids. */
export const createNotificationKey = (): string => String(Math.floor(Math.random() * 2_147_483_647))

export const scheduleReminderNotification = (request: NotificationRequest): Promise<void> =>
  schedule('REMINDER', request)
export const cancelReminderNotification = (key: string): Promise<void> => cancel(key)
export async function cancelReminderNotificationz(keys: readonly string[] | null | undefined): Promise<void> {
  await Promise.all((keys ?? []).map(cancel))
}
/** Leaves in sight what has rung. */
export async function unscheduleReminderNotificationz(keys: readonly string[]): Promise<void> {
  await Promise.all(keys.map((key) => service.cancelTrigger(key)))
}
/** Takes down what has rung, and nothing that is to come. */
export async function hideReminderNotificationz(keys: readonly string[]): Promise<void> {
  await Promise.all(keys.map((key) => service.cancelDisplayed(key)))
}

/** The reminders that follow records, for whoever plans them while the app is closed. */
export const setReminderPlanz = (planz: readonly ReminderPlan[]): Promise<void> => service.setPlans(planz)

/** Reports a timer that runs for so long that somebody must have forgotten it. Android also shows it while it runs. */
export async function scheduleUnstoppedTimerNotification(request: TimerNotificationRequest): Promise<void> {
  await schedule('UNSTOPPED_TIMER', request)
  await presentTimerNotification(toTimerNotification(request))
}
export async function cancelUnstoppedTimerNotification(key: string): Promise<void> {
  await cancel(key)
  if (!isIos) await cancel(toTimerNotificationKey(key))
}

/** Only Android has notifications that stay for as long as something runs. */
export async function presentTimerNotification(request: NotificationRequest): Promise<void> {
  if (!isIos) await service.display(prepare('TIMER', request).notification)
}

export interface OpenedNotification {
  date: Date | undefined
  key: string
  userInfo: Record<string, unknown>
}
/** The notification whose press started the app; handed out once. */
export async function popInitialNotification(): Promise<OpenedNotification | undefined> {
  const notification = await service.getInitial()
  if (!notification) return undefined
  const opened = toOpened(notification)
  tagOpened(opened)
  return opened
}

export async function setAppIconBadgeNumber(count: number | null | undefined): Promise<void> {
  if (isIos) await service.setBadge(clamp(count, 0, Number.MAX_SAFE_INTEGER))
}

export interface PermissionState {
  /** Notifications may be shown. */
  alert: boolean
  /** They may fire at the exact minute. */
  alarm: boolean
  /** The user has been asked before; absent when never recorded. */
  prompted: boolean | undefined
  /** What keeps them from a closed app. */
  obstacle?: PushObstacle
}
const refused = { alert: false, alarm: false, prompted: false }

export async function checkPermissions(): Promise<PermissionState> {
  try {
    const stored = await platform.prefs.get(PROMPTED_KEY)
    return { ...(await readPermissions()), prompted: stored === null ? undefined : stored === 'true' }
  } catch (error) {
    log.error('checkPermissions error', error)
    return refused
  }
}

/** `skipped` tells that the system answered without having shown anything, so that only its settings can help. */
export async function requestPermissions(): Promise<PermissionState & { skipped?: boolean }> {
  try {
    const beginMs = now().getTime()
    void setPromptedPermissions()
    if (isIos) {
      const alert = (await service.requestPermission()).authorised
      const skipped = !alert && now().getTime() - beginMs < 200
      return { ...(await readPermissions()), alert, prompted: true, skipped }
    }
    const before = await readPermissions()
    if (!before.alert) await service.openNotificationSettings()
    else if (!before.alarm) await service.openAlarmSettings()
    const after = await readPermissions()
    return { ...after, prompted: true, skipped: !after.alert }
  } catch (error) {
    log.error('requestPermissions error', error)
    return refused
  }
}

export async function setPromptedPermissions(): Promise<void> {
  try {
    await platform.prefs.set(PROMPTED_KEY, 'true')
  } catch (error) {
    log.error('setPromptedPermissions error', error)
  }
}

async function readPermissions() {
  const { authorised, androidAlarmEnabled, obstacle } = await service.getSettings()
  return { alert: authorised, alarm: isIos || androidAlarmEnabled, obstacle }
}

function createChannel({ channelId, channelConfig, soundName }: NotificationTypeItem) {
  const { channelName, vibrate = true } = channelConfig
  return service.createChannel({
    id: channelId,
    name: channelName,
    importance: 'high',
    sound: soundName,
    vibration: vibrate,
    ...channelConfig,
  })
}

function prepare(typeKey: string, request: NotificationRequest) {
  const type = NotificationType.byKey[typeKey]
  assert(type, `unknown notification type '${typeKey}'`)
  const local = type.toNotification(request)
  const userInfo = { ...local.userInfo, notificationType: type.key }
  return { local, notification: toServiceNotification({ ...local, channelId: type.channelId, userInfo }) }
}

async function schedule(typeKey: string, request: NotificationRequest) {
  const { local, notification } = prepare(typeKey, request)
  assert(local.date, `notification '${request.key}' has no date`)
  // iOS would show the old one beside the new one
  if (isIos && local.id) await cancel(local.id)
  await service.createTrigger(notification, {
    timestamp: local.date.getTime(),
    ...(local.allowWhileIdle && { exactAlarm: true }),
    ...(local.repeatType === 'day' && { repeat: 'day', time: local.time }),
    subject: local.subject,
  })
}

async function cancel(key: string) {
  await service.cancelTrigger(key)
  await service.cancelDisplayed(key)
}

const toOpened = ({ id, data, android }: ServiceNotification): OpenedNotification => ({
  date: android?.timestamp === undefined ? undefined : new Date(android.timestamp),
  key: id,
  // one that the back end has planned comes without its link
  userInfo: data.notificationType === 'REMINDER' ? withHomeUrl(data) : data,
})

function tagOpened({ userInfo: { notificationType } }: OpenedNotification) {
  tagEvent('open_notification', notificationType ? { type: String(notificationType) } : undefined)
}

function onNotification({ type, notification }: NotificationEvent): void {
  if (type === 'dismissed') log.debug('notification dismissed:', notification)
  if (type !== 'press') return
  log.debug('onNotification', notification)
  const opened = toOpened(notification)
  tagOpened(opened)
  const { url } = opened.userInfo
  if (typeof url === 'string' && url)
    platform.host.openURL(url).catch((error) => log.warn(`onNotification openURL('${url}')`, error))
}
