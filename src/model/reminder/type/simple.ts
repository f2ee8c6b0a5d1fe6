/*
 * Turns a reminder for one moment into its list row, its notification and its stored form. `endDt`
 * is the moment it fires, and `beginDt` serves to word the span before it. Records come in through
 * `fromDbObj`, which converts both dates, and go back through `toDbObj`; `filter` drops the
 * reminder once its moment has come. The wording and the picture depend on the track group, and
 * without one they fall back to plain text and a clock.
 */
import { util } from '~/commons/codec'
import type { Reminder, ReminderDbObj, ReminderNotification } from '~/commons/reminder/types'
import { layers } from '~/static'
import { TrackGroup } from '~/track/TrackGroup'
import type { Ui } from '~/ui/uiConfig'
import { emoji } from '~/util/char'
import { dtToday, duration } from '~/util/format'
import { ReminderTypeItem } from './ReminderTypeItem'
import type { ReminderDetail } from './types'

/** Fires once, at a chosen time. */
export class SimpleReminderTypeItem extends ReminderTypeItem {
  override readonly label = 'Reminder'
  override readonly desc = 'Set a one time reminder'
  override readonly colorKey = 'dandelion'
  override readonly navTarget = '/activity/reminder'
  override readonly canEdit = false
  override readonly isOneTimeReminder = true
  protected override readonly icons = layers('reminder/reminder_simple')

  constructor() {
    super('SIMPLE')
  }

  override filter({ endDt }: Reminder, nowDt: Date): boolean {
    // Strictly later: a reminder for 12:00 is already gone at 12:00, and one without an end never
    // passes.
    return endDt !== undefined && endDt > nowDt
  }

  override inActiveCount(reminder: Reminder, nowDt: Date): boolean {
    return this.filter(reminder, nowDt)
  }

  override fromDbObj(stored: ReminderDbObj, key: string): Reminder {
    const { beginDt, endDt } = stored
    return { ...super.fromDbObj(stored, key), beginDt: util.dt.fromDbObj(beginDt), endDt: util.dt.fromDbObj(endDt) }
  }

  override toDbObj(reminder: Reminder): ReminderDbObj {
    return { ...reminder, beginDt: util.dt.toDbObj(reminder.beginDt), endDt: util.dt.toDbObj(reminder.endDt) }
  }

  /** "2h feed reminder" */
  override formatLabel(reminder: Reminder): string {
    const { beginDt, endDt } = reminder
    // From 10:00 to 12:00 about feeding gives '2h feed reminder'. If either date is missing the
    // span is left out, and `filter(Boolean)` keeps absent parts from leaving double spaces.
    const span = beginDt && endDt ? duration(Number(endDt) - Number(beginDt), { zero: false }) : undefined
    return [span, activityLabel(reminder)?.toLowerCase(), 'reminder'].filter(Boolean).join(' ')
  }

  override getNotificationKeyz({ key, notificationKey }: Reminder): string[] {
    // The reminder's own key serves when there is no notification key; with neither, the list is
    // empty and `toNotificationz` returns nothing.
    return [notificationKey ?? key].filter((each) => each !== undefined)
  }

  override toDetail(reminder: Reminder, nowDt: Date, ui: Ui): ReminderDetail {
    const group = groupOf(reminder)
    return {
      key: reminder.key,
      label: reminder.endDt ? dtToday(reminder.endDt, nowDt, ui) : '',
      detail: this.formatLabel(reminder),
      getImageProps: group?.getReminderImageProps ?? group?.getImageProps ?? this.getClockImageProps,
    }
  }

  /** At night its hands are white, and would vanish on the pale ground. */
  private readonly getClockImageProps = (ui: Ui) =>
    this.getImageProps(ui, ui.config.dark ? { bgTintColorKey: 'cornflowerIcon' } : undefined)

  override toNotificationz(reminder: Reminder, stored: ReminderDbObj): ReminderNotification[] {
    const [key] = this.getNotificationKeyz(reminder)
    if (!key || !reminder.endDt) return []
    const message = [emoji.alarmClock, activityLabel(reminder), 'Reminder'].filter(Boolean).join(' ')
    // `userInfo` carries the stored form, not `reminder` with its converted dates.
    return [{ date: reminder.endDt, key, message, userInfo: { reminder: stored, toast: message } }]
  }
}

/**
 * A null group and a key missing from `byKey` both end as undefined, which the callers take as no
 * group.
 */
const groupOf = ({ trackGroupKey }: Reminder) => (trackGroupKey ? TrackGroup.byKey[trackGroupKey as string] : undefined)

const activityLabel = (reminder: Reminder): string | undefined => {
  const group = groupOf(reminder)
  return group?.reminderLabel ?? group?.label
}
