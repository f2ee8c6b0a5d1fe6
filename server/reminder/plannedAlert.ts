import { fromDbObj } from '../../src/commons/dispatch'
import { toNextAlert } from '../../src/commons/reminder/next'
import type { Alert, ReminderPlan } from '../../src/commons/reminder/schedule'
import type { Track, TrackDbObj } from '../../src/commons/types'
import { DAY } from '../../src/util/date'
import type { Backend } from '../backend'

/** No older record can put an alert ahead. */
const REACH_MS = 2 * DAY
/** More than a family records in that time. */
const MAX_RECORDS = 2000

/** The family's records that its plans follow, newest first. */
export function newestTrackz({ now, records }: Backend, familyKey: string): Track[] {
  return records
    .begunBetween(familyKey, now() - REACH_MS, now() + REACH_MS, MAX_RECORDS)
    .flatMap(([key, json]) => fromDbObj(JSON.parse(json) as TrackDbObj, key) ?? [])
}

/** What the app would plan at that time from these records. */
export function plannedAlert(plan: ReminderPlan, all: readonly Track[], zone: string, atMs: number): Alert | undefined {
  const { reminder, familyKey, childKey, childName, trackTypeKeyz } = plan
  // what has no profile, such as pumping, belongs to all of the family's
  const trackz = all.filter(
    (track) => (track.childKey ?? childKey) === childKey && trackTypeKeyz.includes(track.trackTypeKey),
  )
  const next = toNextAlert(reminder, trackz, childName, new Date(atMs), zone)
  if (!next) return undefined
  const { date, key: id, message } = next
  // the app makes the link out of these, as it does for its own
  const data = {
    notificationType: 'REMINDER',
    reminder: { childKey: reminder.childKey, familyKey: reminder.familyKey },
    toast: message,
  }
  return { notification: { id, title: 'Reminder', body: message, data }, dueMs: date.getTime(), familyKey, childKey }
}
