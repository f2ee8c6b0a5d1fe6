import type { Reminder } from '~/commons/reminder/types'
import type { ListedChild } from '~/model/childType'
import type { TrackSummaryValue } from '~/model/familyModel/read/summary'
import { toPlan, trackzOf } from '~/model/reminder/plan'
import type { Reminderz } from '~/model/reminder/reminderzModel'
import { type ReminderDetail, ReminderType, type ReminderTypeItem } from '~/model/reminder/type'
import type { FamilyUserConfig } from '~/model/userModel/mergedModelz'
import { lackOf } from '~/model/util/observable'
import type { Ui } from '~/ui/uiConfig'
import { sortBy } from '~/util/list'
import type { Maybe } from '~/util/maybe'
import type { Dict } from '~/util/value'

export interface ReminderRow extends ReminderDetail {
  key: string
  kind: ReminderTypeItem
  reminder: Reminder
}
/** What the next times follow from. Offline, any of it may be missing, and the reminders are listed all the same. */
interface Records {
  childz: Maybe<readonly ListedChild[]>
  childzTrackSummaryDayz: Maybe<Dict<TrackSummaryValue | undefined>>
  familyUserConfigz: Maybe<Dict<FamilyUserConfig>>
}

/** Pumping first, then the one-time reminders as they will ring, then the others baby by baby. */
export function toRows(reminderz: Reminderz, records: Records, nowDt: Date, ui: Ui): ReminderRow[] {
  const rows = Object.entries(reminderz).flatMap(([key, stored]) => {
    const [kind, reminder] = [ReminderType.of(stored), { ...stored, key }]
    if (!kind || kind.filter?.(reminder, nowDt) === false) return []
    const trackz = getSummarySectionNextTrackz(reminder, records)
    return [{ ...kind.toDetail(reminder, nowDt, ui, { trackz }), key, kind, reminder }]
  })
  return sortBy(rows, ({ key, kind, reminder: { childKey, endDt } }) => [
    !kind.isOneForAllChildren,
    !endDt,
    Number(endDt ?? 0),
    records.childz?.find((child) => child.key === childKey)?.index ?? Number.MAX_SAFE_INTEGER,
    key,
  ])
}

function getSummarySectionNextTrackz(reminder: Reminder, records: Records) {
  const { childz, childzTrackSummaryDayz, familyUserConfigz } = records
  if (!childz || !childzTrackSummaryDayz || !familyUserConfigz) return undefined
  const dayOf = (childKey: string) => childzTrackSummaryDayz[childKey]
  const plan = toPlan(reminder, childz, (familyKey) => familyUserConfigz[familyKey], dayOf)
  const day = plan && dayOf(plan.childKey)
  // what is the latest here needn't be what the reminder follows
  return plan && lackOf(day) !== 'past' ? trackzOf(plan, day) : undefined
}
