/*
 * Turns the stored reminders into the rows of the list. Each one is matched with its kind, dropped
 * if the kind is unknown or its filter refuses it at the given time, described for display and
 * then sorted.
 */
import type { Reminder } from '~/commons/reminder/types'
import { followedTrackz, type PlannedRecords } from '~/model/reminder/plan'
import type { Reminderz } from '~/model/reminder/reminderzModel'
import { type ReminderDetail, ReminderType, type ReminderTypeItem } from '~/model/reminder/type'
import type { Ui } from '~/ui/uiConfig'
import { sortBy } from '~/util/list'

export interface ReminderRow extends ReminderDetail {
  key: string
  kind: ReminderTypeItem
  reminder: Reminder
}

/** Pumping first, then the one-time reminders as they will ring, then the others baby by baby. */
export function toRows(reminderz: Reminderz, records: PlannedRecords, nowDt: Date, ui: Ui): ReminderRow[] {
  // Finds nothing for a reminder without a baby, or while childz isn't loaded.
  const childOf = ({ childKey }: Reminder) => records.childz?.find(({ key }) => key === childKey)
  const rows = Object.entries(reminderz).flatMap(([key, stored]) => {
    const [kind, reminder] = [ReminderType.of(stored), { ...stored, key }]
    if (!kind || kind.filter?.(reminder, nowDt) === false) return []
    // it may have been saved before the baby had a name
    const named = { ...reminder, childName: childOf(reminder)?.name || reminder.childName }
    const trackz = followedTrackz(reminder, records)
    return [{ ...kind.toDetail(named, nowDt, ui, { trackz }), key, kind, reminder }]
  })
  // False sorts before true, so one-time reminders, which have an endDt, precede those without. A
  // baby that isn't found goes last, and the key settles ties.
  return sortBy(rows, ({ key, kind, reminder }) => [
    !kind.isOneForAllChildren,
    !reminder.endDt,
    Number(reminder.endDt ?? 0),
    childOf(reminder)?.index ?? Number.MAX_SAFE_INTEGER,
    key,
  ])
}
