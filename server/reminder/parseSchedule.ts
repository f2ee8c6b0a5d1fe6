import { ECDH } from 'node:crypto'
import { allTrackTypeKeyz } from '../../src/commons/keyz'
import { nextAlertKey } from '../../src/commons/reminder/next'
import {
  type Alert,
  MAX_ALERTS,
  MAX_PLANS,
  type ReminderPlan,
  type Schedule,
  type WebPushSubscription,
} from '../../src/commons/reminder/schedule'
import { allReminderTypeKeyz, type Reminder } from '../../src/commons/reminder/types'
import { DAY, type TimePartial } from '../../src/util/date'
import { isValidKey } from '../../src/util/dbKey'
import { toTimeZone } from '../../src/util/timeZone'
import { isObject, isString } from '../../src/util/value'

/** With the texts as they are cut here, an alert always fits into the 4 kB of a push. */
const MAX_DATA_BYTES = 1800
const LAST_MS = Date.UTC(2200, 0)

/** Nothing when it is no schedule or too long a one. An entry that can't be read is left out: the others shall still ring. */
export function parseSchedule(value: unknown): Schedule | undefined {
  const { subscription: given, device, timeZone: zone, alerts, plans } = fieldsOf(value)
  const subscription = toSubscription(given)
  const timeZone = isString(zone) ? toTimeZone(zone) : undefined
  if (!subscription || !timeZone || !isString(device) || !/^[\w-]{0,40}$/.test(device)) return undefined
  if (!Array.isArray(alerts) || alerts.length > MAX_ALERTS) return undefined
  if (!Array.isArray(plans) || plans.length > MAX_PLANS) return undefined
  return {
    subscription,
    device,
    timeZone,
    alerts: alerts.flatMap((alert) => toAlert(alert) ?? []),
    plans: plans.flatMap((plan) => toPlan(plan) ?? []),
  }
}

function toSubscription(value: unknown): WebPushSubscription | undefined {
  const { endpoint, keys } = fieldsOf(value)
  const { p256dh, auth } = fieldsOf(keys)
  if (!isString(endpoint) || endpoint.length > 2000) return undefined
  if (!isString(auth) || !/^[\w-]{22}$/.test(auth) || !isString(p256dh) || !isPublicKey(p256dh)) return undefined
  return { endpoint, keys: { p256dh, auth } }
}

function isPublicKey(text: string): boolean {
  try {
    return /^[\w-]{87}$/.test(text) && Boolean(ECDH.convertKey(text, 'prime256v1', 'base64url'))
  } catch {
    return false
  }
}

function toAlert(value: unknown): Alert | undefined {
  const { notification, dueMs, daily, familyKey, childKey, timerTrackKey } = fieldsOf(value)
  const { id, title, body, data } = fieldsOf(notification)
  if (!isId(id) || !isString(title) || !isString(body) || !isWhole(dueMs, LAST_MS)) return undefined
  if ((familyKey !== undefined && !isKey(familyKey)) || (timerTrackKey !== undefined && !isKey(timerTrackKey)))
    return undefined
  const fits = isObject(data) && Buffer.byteLength(JSON.stringify(data)) <= MAX_DATA_BYTES
  return {
    notification: { id, title: title.slice(0, 80), body: body.slice(0, 200), data: fits ? data : {} },
    dueMs,
    daily: toTime(daily),
    familyKey,
    // a reminder that was set by an earlier version of the app names its profile only here
    childKey: [childKey, fieldsOf(fieldsOf(data).reminder).childKey].find(isKey),
    timerTrackKey,
  }
}

function toPlan(value: unknown): ReminderPlan | undefined {
  const { reminder: given, familyKey, childKey, childName, trackTypeKeyz } = fieldsOf(value)
  const reminder = toReminder(given)
  if (!reminder || !isKey(familyKey) || !isKey(childKey) || !isString(childName) || !Array.isArray(trackTypeKeyz))
    return undefined
  return {
    reminder,
    familyKey,
    childKey,
    childName: childName.slice(0, 100),
    trackTypeKeyz: allTrackTypeKeyz.filter((key) => trackTypeKeyz.includes(key)),
  }
}

/** Only what the rules and the link read. */
function toReminder(value: unknown): Reminder | undefined {
  const given = fieldsOf(value)
  const [begin, end] = [toTime(fieldsOf(given.nightBeginEnd).begin), toTime(fieldsOf(given.nightBeginEnd).end)]
  const windows: unknown[] = Array.isArray(given.sleepGapDurationz) ? given.sleepGapDurationz.slice(0, 8) : []
  const [firstKey]: unknown[] = Array.isArray(given.notificationKeyz) ? given.notificationKeyz : []
  const reminder: Reminder = {
    type: allReminderTypeKeyz.find((key) => key === given.type),
    disabled: given.disabled === true,
    scheduleTypeKey: given.scheduleTypeKey === 'FIXED' ? 'FIXED' : undefined,
    key: isId(given.key) ? given.key : undefined,
    notificationKey: isId(given.notificationKey) ? given.notificationKey : undefined,
    notificationKeyz: isId(firstKey) ? [firstKey] : undefined,
    childKey: isKey(given.childKey) ? given.childKey : undefined,
    familyKey: isKey(given.familyKey) ? given.familyKey : undefined,
    duration: isWhole(given.duration, DAY) ? given.duration : undefined,
    nightBeginEnd: begin && end && { begin, end },
    sleepGapDurationz: windows.map((ms) => (isWhole(ms, DAY) ? ms : 0)),
  }
  return nextAlertKey(reminder) ? reminder : undefined
}

function toTime(value: unknown): TimePartial | undefined {
  if (!isObject(value)) return undefined
  const { hours = 0, minutes = 0 } = value
  return isWhole(hours, 23) && isWhole(minutes, 59) ? { hours, minutes } : undefined
}

const fieldsOf = (value: unknown): Record<string, unknown> => (isObject(value) ? value : {})
const isId = (value: unknown): value is string => isString(value) && /^[\w.~%-]{1,64}$/.test(value)
const isKey = (value: unknown): value is string => isValidKey(value) && value.length <= 100
const isWhole = (value: unknown, max: number): value is number =>
  typeof value === 'number' && Number.isInteger(value) && value >= 0 && value <= max
