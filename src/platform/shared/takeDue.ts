import { setTimePartialAfter } from '~/commons/reminder/dayWindow'
import type { AlertSubject } from '~/commons/reminder/schedule'
import { DAY, SECOND, type TimePartial } from '~/util/date'
import { atTimeOfDay } from '~/util/timeZone'
import type { NotificationTrigger, ServiceNotification } from '../notifications'

export interface PendingNotification {
  notification: ServiceNotification
  trigger: NotificationTrigger
  /** Of one that repeats. Kept apart from its next instant, which is another time of day when the clocks skip this one. */
  daily?: TimePartial
}
export interface DueNotification {
  notification: ServiceNotification
  dueMs: number
  subject?: AlertSubject
}
/** What is to ring on this device, as it is stored. */
export interface Alarms {
  pending: readonly PendingNotification[]
  /** What came while this page was closed or asleep, and is shown unless others have called it off. */
  missed: readonly DueNotification[]
  /** Where the back end pushes to, and the notifications that it keeps in line with the records. */
  handed: { endpoint: string; followed: readonly string[] } | null
}

/** A timer that is overdue by more than this has stood still with its page. */
export const ASLEEP_MS = 30 * SECOND

interface Page {
  /** What is overdue by more than this came while the page was closed or asleep. */
  asleepMs?: number
  /** Whether it has heard by now what others did meanwhile. */
  hasNews: boolean
}

/**
 * Takes out what has fallen due. A page that was there shows it at once. One that was away leaves to the back end what that keeps
 * in line with the records, and holds back what else concerns a family until it has news of it.
 */
export function takeDue({ pending, missed, handed }: Alarms, nowDt: Date, { asleepMs = ASLEEP_MS, hasNews }: Page) {
  const lateMs = ({ dueMs }: DueNotification) => Number(nowDt) - dueMs
  // others may have called it off by a record, which only the back end knows; if they haven't, it has pushed it. Not by `asleepMs`: a
  // push takes some seconds, and what is dropped here before it comes might never ring
  const isPushed = (entry: DueNotification) =>
    lateMs(entry) > ASLEEP_MS && handed?.followed.includes(entry.notification.id)
  // the app may yet call it off, e.g. once it hears that the profile was deleted
  const isHeldBack = (entry: DueNotification) =>
    !hasNews && lateMs(entry) > asleepMs && entry.subject?.familyKey !== undefined

  const alarms = pending.map((alarm) => inThisZone(alarm, nowDt))
  const isDue = ({ trigger }: PendingNotification) => trigger.timestamp <= Number(nowDt)
  const due = alarms
    .filter(isDue)
    .toSorted((a, b) => a.trigger.timestamp - b.trigger.timestamp)
    .map((alarm) => toDue(alarm, nowDt))
    .filter((entry) => !isPushed(entry))
  // a daily one may have come again since
  const earlier = missed.filter(({ notification: { id } }) => !due.some(({ notification }) => notification.id === id))
  return {
    pending: alarms.flatMap((alarm) => (isDue(alarm) ? again(alarm, nowDt) : [alarm])),
    missed: hasNews ? [] : [...earlier, ...due.filter(isHeldBack)],
    toShow: [...(hasNews ? earlier : []), ...due.filter((entry) => !isHeldBack(entry))],
  }
}

/** A daily one at its next time; nothing for any other. */
function again(alarm: PendingNotification, nowDt: Date): PendingNotification[] {
  return alarm.daily ? [at(alarm, setTimePartialAfter(nowDt, alarm.daily))] : []
}

/**
 * A daily one keeps its time of day wherever the device goes. Where that time has passed today, it is due, unless it came within half
 * a day before that.
 */
function inThisZone(alarm: PendingNotification, nowDt: Date): PendingNotification {
  const { daily, trigger } = alarm
  if (!daily || Number(atTimeOfDay(new Date(trigger.timestamp), daily, 0)) === trigger.timestamp) return alarm
  const nearestDt = setTimePartialAfter(new Date(trigger.timestamp - DAY / 2), daily)
  return at(alarm, Math.min(Number(nearestDt), Number(setTimePartialAfter(nowDt, daily))))
}

const at = (alarm: PendingNotification, dt: Date | number): PendingNotification => ({
  ...alarm,
  trigger: { ...alarm.trigger, timestamp: Number(dt) },
})

/** A daily one may have come several times while the app was closed: that is its last time. */
function toDue({ notification, trigger, daily }: PendingNotification, nowDt: Date): DueNotification {
  const { subject, timestamp } = trigger
  const lastMs = daily ? Number(atTimeOfDay(setTimePartialAfter(nowDt, daily), daily, -1)) : timestamp
  return { notification, dueMs: Math.max(timestamp, lastMs), subject }
}
