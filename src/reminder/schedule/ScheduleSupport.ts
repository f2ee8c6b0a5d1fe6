/*
 * Holds the rules by which the nap and custom editors load, check and store a reminder. One class
 * serves both; a ScheduleKind passed to it carries the differences in texts, picture and optional
 * fields. A stored reminder becomes a form through loadForm, and toReminder turns the form back
 * into what is stored. Both need the night hours, which are worked out from the reminder or form
 * together with the children's profiles.
 */
import { tagEvent } from '~/client/tag'
import type { Reminder } from '~/commons/reminder/types'
import { ReminderType } from '~/model/reminder/type'
import type { LayeredName } from '~/static'
import { setErrorInline } from '~/util/formError'
import { range } from '~/util/list'
import type { HoursTexts } from '../editor/BeginEndEditor'
import { getNightBeginEnd } from '../editor/hours'
import { type ReminderOwner, type ReminderParams, ReminderSupport } from '../editor/ReminderSupport'
import { emptySchedule, type ScheduleForm, scheduleError, toScheduleForm, toStoredSchedule } from './scheduleForm'

/** All in which the editors of the nap and the custom reminder differ. */
export interface ScheduleKind {
  kind: (typeof ReminderType.byKey)['SLEEP_GAP_DAY' | 'CUSTOM_GAP_DAY']
  tagBase: string
  hours: HoursTexts & { label: string }
  /** One of the day's times, and its picture. */
  noun: string
  icon: LayeredName
  /**
   * Besides marking the kind as named, this decides whether the name is stored at all.
   */
  hasName?: boolean
  hasFaq?: boolean
}

export const nap: ScheduleKind = {
  kind: ReminderType.byKey.SLEEP_GAP_DAY,
  tagBase: 'reminderSleepGapDay',
  hours: {
    label: 'Daytime Hours',
    labelBegin: 'Wakes up in the morning',
    labelEnd: 'Goes to bed at night',
    labelInfo: "Set your baby's daytime hours.  Naptime reminders run between these hours.",
  },
  noun: 'Nap',
  icon: 'trend/trend_sleepcount',
  hasFaq: true,
}
export const custom: ScheduleKind = {
  kind: ReminderType.byKey.CUSTOM_GAP_DAY,
  tagBase: 'reminderCustomGapDay',
  hours: { label: 'Reminder Hours' },
  noun: 'Reminder',
  icon: 'trend/trend_customgap',
  hasName: true,
}

/** A reminder that follows a plan for the day. */
export class ScheduleSupport extends ReminderSupport<ScheduleForm> {
  private readonly schedule: ScheduleKind

  /**
   * The schedule is set only after super returns, so the base constructor must not call a method
   * that reads it.
   */
  constructor(schedule: ScheduleKind, user: ReminderOwner, params: ReminderParams) {
    super(schedule.tagBase, user, params)
    this.schedule = schedule
  }

  /**
   * With several sorts of schedule the type stays undefined, and canSave holds the form back until
   * one is chosen.
   */
  override createEmptyForm(): ScheduleForm {
    const { key: type, ScheduleType } = this.schedule.kind
    // a kind with one sort of schedule doesn't ask for it
    const scheduleTypeKey = ScheduleType.all.length === 1 ? ScheduleType.all[0]?.key : undefined
    const { childKey } = this.params
    return { ...emptySchedule, childKey, disabled: false, key: this.reminderKey, scheduleTypeKey, type }
  }

  /**
   * Gives undefined when nothing is stored, so the caller needs createEmptyForm to fall back on.
   */
  override async loadForm(): Promise<ScheduleForm | undefined> {
    const stored = await this.readStored()
    if (!stored) return undefined
    const night = getNightBeginEnd(stored, await this.readChildz())
    return toScheduleForm(stored, this.schedule.kind.getSleepCount(stored), night)
  }

  /**
   * A count of 0 is treated like a missing one.
   */
  override canSave({ childKey, scheduleTypeKey, sleepCount }: ScheduleForm): boolean {
    return Boolean(sleepCount && scheduleTypeKey && childKey)
  }

  /**
   * Runs the same check on the same hours as toReminder, so an error shown while editing is also
   * one that stops the save.
   */
  override async formErrorInline(form: ScheduleForm) {
    return setErrorInline(scheduleError(form, getNightBeginEnd(form, await this.readChildz()))) ?? null
  }

  protected override async toReminder(form: ScheduleForm): Promise<Reminder> {
    const { hasName, kind } = this.schedule
    const childz = await this.readChildz()
    const nightBeginEnd = getNightBeginEnd(form, childz)
    // Checked before any notification key is created or the event is sent, so a refused form
    // leaves no trace.
    const formError = scheduleError(form, nightBeginEnd)
    if (formError) throw this.error(formError)
    // Notification keys go by position: one that the form already has is kept, and only gaps are
    // filled. Their number follows the kind's maximum and not the chosen count. The test expects
    // eight, so the custom kind allows seven times, and changing from two to five needs no new
    // keys. Without hasName the spread adds nothing, and no name is stored.
    const reminder = {
      ...this.babyFields(form.childKey, childz),
      ...toStoredSchedule(form),
      ...(hasName && { name: form.name }),
      disabled: form.disabled,
      nightBeginEnd,
      // one more for bedtime
      notificationKeyz: range(kind.maxSleepCount + 1).map(
        (index) => form.notificationKeyz?.[index] ?? this.reminderz.createNotificationKey(),
      ),
      type: kind.key,
    }
    tagEvent(`create_${this.tagBase}`, { st: reminder.scheduleTypeKey, nc: form.sleepCount })
    return reminder
  }
}
