/**
 * The reminders whose next time follows from the latest records. The app runs these rules in its own time zone; while it is
 * closed, the server runs them in the zone that the device has named. Records come newest first.
 */
import { emoji } from '~/util/char'
import { addDuration, beginOfMinute, DAY, maxDt } from '~/util/date'
import { isBreastTimer } from '../breast'
import type { Track } from '../types'
import { setTimePartialAfter, toDayBeginEndDt } from './dayWindow'
import type { Reminder, ReminderNext, ReminderNotification } from './types'

/** The one alert that lies ahead; none while the reminder is off, a timer runs, or its time has passed. */
export function toNextAlert(
  reminder: Reminder,
  trackz: readonly Track[],
  childName: string | null | undefined,
  nowDt: Date,
  zone?: string,
): Pick<ReminderNotification, 'date' | 'key' | 'message'> | undefined {
  const key = nextAlertKey(reminder)
  if (!key || reminder.disabled) return undefined
  const next = (reminder.type === 'SLEEP_GAP_DAY' ? nextNapOrBedtime : nextByGap)(reminder, trackz, nowDt, zone)
  if (!next || next.after) return undefined
  return { date: next.dt, key, message: toMessage(reminder, next, childName || reminder.childName) }
}

/** The notification key of that alert; nothing for a reminder whose times don't depend on records. */
export function nextAlertKey(reminder: Reminder): string | undefined {
  const { key, notificationKey, notificationKeyz, scheduleTypeKey = 'WAKE_WINDOW', type } = reminder
  if (type === 'FEED_GAP_DAY' || type === 'PUMP_GAP_DAY') return notificationKey
  return type === 'SLEEP_GAP_DAY' && scheduleTypeKey === 'WAKE_WINDOW' ? (notificationKeyz?.[0] ?? key) : undefined
}

/** Some time after the latest feed or pump session began, but never at night. */
export function nextByGap(
  { duration = 0, nightBeginEnd }: Reminder,
  trackz: readonly Track[],
  nowDt: Date,
  zone?: string,
): ReminderNext | undefined {
  const [latest] = trackz
  if (!latest || !nightBeginEnd || isBreastTimer(latest)) return undefined
  const dt = addDuration(beginOfMinute(latest.beginDt), duration)
  return dt < toDayBeginEndDt(nightBeginEnd, dt, zone).dayEndDt ? { after: nowDt >= dt, dt, type: 'gap' } : undefined
}

/** Nobody sleeps for a whole day: a timer that has run for that long was forgotten, and says nothing of who is awake. */
export const withoutForgotten = (sleepz: readonly Track[], nowDt: Date): readonly Track[] =>
  sleepz.filter(({ beginDt, endDt }) => endDt || addDuration(beginDt, DAY) > nowDt)

/** One wake window after the latest sleep, or bedtime when no nap fits any more. */
export function nextByWakeWindow(
  { nightBeginEnd, sleepGapDurationz = [] }: Reminder,
  sleepz: readonly Track[],
  nowDt: Date,
  zone?: string,
): ReminderNext | undefined {
  if (!nightBeginEnd) return undefined
  const trackz = withoutForgotten(sleepz, nowDt)
  const minute = beginOfMinute(nowDt)
  const { dayBeginDt, dayEndDt } = toDayBeginEndDt(nightBeginEnd, minute, zone)
  const [latest] = trackz
  if (latest && !latest.endDt) return undefined
  const awakeDt = beginOfMinute(maxDt(latest?.endDt, dayBeginDt) ?? dayBeginDt)
  if (minute >= dayEndDt) return awakeDt < dayEndDt ? { after: true, dt: dayEndDt, type: 'night' } : undefined
  const firstOfNight = trackz.findIndex(({ beginDt }) => beginDt <= dayBeginDt)
  const napCount = firstOfNight < 0 ? trackz.length : firstOfNight
  const wakeWindow = sleepGapDurationz[napCount]
  const dt = wakeWindow ? addDuration(awakeDt, wakeWindow) : dayEndDt
  return dt < dayEndDt ? { after: minute >= dt, dt, type: 'sleepGap' } : { after: false, dt: dayEndDt, type: 'night' }
}

/**
 * After a night's sleep there is no next time until the day begins. But nothing may be recorded between then and the first nap,
 * and so nothing would plan it: it is planned at once.
 */
function nextNapOrBedtime(
  reminder: Reminder,
  trackz: readonly Track[],
  nowDt: Date,
  zone?: string,
): ReminderNext | undefined {
  const next = nextByWakeWindow(reminder, trackz, nowDt, zone)
  const { nightBeginEnd } = reminder
  if (next || !nightBeginEnd || !trackz[0]?.endDt) return next
  return nextByWakeWindow(reminder, trackz, setTimePartialAfter(nowDt, nightBeginEnd.end, zone), zone)
}

function toMessage({ type }: Reminder, next: ReminderNext, name: string | undefined): string {
  if (type === 'PUMP_GAP_DAY') return `${emoji.alarmClock} Pump Reminder`
  if (type === 'FEED_GAP_DAY') return `${emoji.babyBottle} Feeding Reminder${forName(name)}`
  return `${emoji.bed} ${next.type === 'night' ? 'Bedtime' : 'Nap'} Reminder${forName(name)}`
}

export const forName = (name: string | null | undefined): string => (name ? ` for ${name}` : '')
