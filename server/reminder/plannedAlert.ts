import { fromDbObj } from '../../src/commons/dispatch'
import { toNextAlert } from '../../src/commons/reminder/next'
import type { Alert, ReminderPlan } from '../../src/commons/reminder/schedule'
import type { TrackDbObj } from '../../src/commons/types'
import { DAY } from '../../src/util/date'
import type { Backend } from '../backend'

/** No older record can put an alert ahead, and a timer that old has been forgotten. */
const REACH_MS = 2 * DAY

/** What the app would plan at that time, from the family's records as the server has them. */
export function plannedAlert(
  { records, tree }: Backend,
  plan: ReminderPlan,
  zone: string,
  atMs: number,
): Alert | undefined {
  const { reminder, familyKey, childKey, childName, trackTypeKeyz } = plan
  if (!tree.has(`familyz/${familyKey}/childz/${childKey}`)) return undefined
  const trackz = records
    .begunBetween(familyKey, childKey, atMs - REACH_MS, atMs + REACH_MS)
    .flatMap(([key, json]) => fromDbObj(JSON.parse(json) as TrackDbObj, key) ?? [])
    .filter(({ trackTypeKey }) => trackTypeKeyz.includes(trackTypeKey))
  const next = toNextAlert(reminder, trackz, childName, new Date(atMs), zone)
  if (!next) return undefined
  const { date, key: id, message } = next
  // the app makes the link out of these, as it does for its own
  const data = {
    notificationType: 'REMINDER',
    reminder: { childKey: reminder.childKey, familyKey: reminder.familyKey },
    toast: message,
  }
  return { notification: { id, title: 'Reminder', body: message, data }, dueMs: date.getTime(), familyKey }
}
