/** Reminders that follow a plan for the day: naps and bedtime, or anything else at times of the user's own. */

import type {
  Reminder,
  ReminderDbObj,
  ReminderNext,
  ReminderNotification,
  ScheduleTypeKey,
} from '~/commons/reminder/types'
import type { Track } from '~/commons/types'
import { type Icons, layers } from '~/static'
import type { Ui } from '~/ui/uiConfig'
import { number, time } from '~/util/format'
import { nextText, RecurringReminderTypeItem, spanText } from './ReminderTypeItem'
import {
  CustomFixedScheduleTypeItem,
  NapFixedScheduleTypeItem,
  type ScheduleTypes,
  toScheduleTypes,
  WakeWindowScheduleTypeItem,
} from './schedule'
import type { ReminderDetail, ReminderDetailOptions } from './types'

/**
 * Holds what the planned reminders share. It works out no times itself: it looks up the reminder's
 * schedule through `ScheduleType.of` and passes the call on. Where that lookup yields nothing, the
 * answers are false, an empty list or undefined, so the reminder stays silent instead of failing.
 */
abstract class ScheduledReminderTypeItem extends RecurringReminderTypeItem {
  /** Naps, or times, a day. */
  readonly maxSleepCount = 7
  /**
   * Subclasses set this and `standardSchedule` as field initialisers, which run only after the
   * base constructors return, so no constructor up the chain can read either.
   */
  abstract readonly ScheduleType: ScheduleTypes
  protected abstract readonly standardSchedule: ScheduleTypeKey

  override fromDbObj(stored: ReminderDbObj, key: string): Reminder {
    const reminder = super.fromDbObj(stored, key)
    // A stored record without a schedule key takes the subclass's standard, 'WAKE_WINDOW' for naps
    // and 'FIXED' for custom times; a key that is present wins.
    return { ...reminder, scheduleTypeKey: reminder.scheduleTypeKey ?? this.standardSchedule }
  }

  override getNotificationKeyz({ notificationKeyz }: Reminder): string[] {
    // A fixed nap plan needs a key for each nap and one for bedtime, so two naps take three.
    return notificationKeyz ?? []
  }

  getSleepCount({ scheduleTimePartialz, sleepGapDurationz }: Reminder): number {
    // The wake windows lie around the naps, the last one leading to bedtime, so three windows mean
    // two naps. Without windows each fixed time counts as one; if both are stored, the windows
    // win.
    return sleepGapDurationz ? sleepGapDurationz.length - 1 : (scheduleTimePartialz?.length ?? 0)
  }

  override supportsToNextNotificationz(reminder: Reminder): boolean {
    return this.ScheduleType.of(reminder)?.supportsToNextNotificationz ?? false
  }

  override supportsToNotificationz(reminder: Reminder): boolean {
    return this.ScheduleType.of(reminder)?.supportsToNotificationz ?? false
  }

  override toNotificationz(reminder: Reminder, stored: ReminderDbObj, nowDt: Date): ReminderNotification[] {
    // Both the schedule and its method may be absent, and either way the result is an empty list.
    return this.ScheduleType.of(reminder)?.toNotificationz?.(reminder, stored, nowDt) ?? []
  }

  override toDetailParams(
    reminder: Reminder,
    trackz: readonly Track[] | undefined,
    nowDt: Date,
  ): ReminderNext | undefined {
    return this.ScheduleType.of(reminder)?.toDetailParams(reminder, trackz, nowDt)
  }
}

export class SleepGapDayReminderTypeItem extends ScheduledReminderTypeItem {
  override readonly label = 'Nap'
  override readonly desc = 'Set reminders based on fixed times or wake windows'
  override readonly colorKey = 'softBlue'
  override readonly navTarget = '/activity/reminder/sleepGapDay'
  override readonly trackGroupKey = 'SLEEP'
  override readonly isOnePerChild = true
  override readonly ScheduleType = toScheduleTypes('SLEEP_GAP_DAY', 'WAKE_WINDOW', [
    new NapFixedScheduleTypeItem(),
    new WakeWindowScheduleTypeItem(),
  ])
  protected override readonly standardSchedule = 'WAKE_WINDOW'
  protected override readonly icons: Icons = layers('trend/trend_sleepgap')

  constructor() {
    super('SLEEP_GAP_DAY')
  }

  protected override summary(reminder: Reminder, ui: Ui): string {
    return `${number(this.getSleepCount(reminder), ui)}-nap recurring reminder`
  }

  protected override nextText(next: ReminderNext, nowDt: Date, ui: Ui): string {
    // `nextText` here is the imported function, not this method, so there is no recursion. `at:
    // false` leaves out the clock time: 'Bedtime in 2h 0m', but 'Next nap in 2h 15m at 10:15 AM'.
    return next.type === 'night'
      ? nextText(next, nowDt, ui, { now: 'Bedtime now', past: 'Past bedtime', next: 'Bedtime', at: false })
      : nextText(next, nowDt, ui, { now: 'Next nap now', past: 'Past naptime', next: 'Next nap' })
  }
}

export class CustomGapDayReminderTypeItem extends ScheduledReminderTypeItem {
  override readonly label = 'Custom'
  override readonly desc = 'Set reminders for anything.'
  override readonly colorKey = 'creamDark'
  override readonly navTarget = '/activity/reminder/customGapDay'
  override readonly trackGroupKey = 'CUSTOM'
  override readonly ScheduleType = toScheduleTypes('CUSTOM_GAP_DAY', 'FIXED', [new CustomFixedScheduleTypeItem()])
  protected override readonly standardSchedule = 'FIXED'
  protected override readonly icons: Icons = layers('trend/trend_customgap')

  constructor() {
    super('CUSTOM_GAP_DAY')
  }

  override toDetail(reminder: Reminder, nowDt: Date, ui: Ui, options?: ReminderDetailOptions): ReminderDetail {
    // The name goes in after the spread, so it replaces whatever the base row holds under it.
    return { ...super.toDetail(reminder, nowDt, ui, options), name: reminder.name }
  }

  /** Its times don't depend on any record. */
  protected override computeNext(
    reminder: Reminder,
    _trackz: readonly Track[] | undefined,
    nowDt: Date,
  ): ReminderNext | undefined {
    // Goes straight to the schedule and withholds the records even when the caller has some.
    return this.toDetailParams(reminder, undefined, nowDt)
  }

  protected override summary(): string {
    return ''
  }

  protected override nextText(next: ReminderNext, nowDt: Date, ui: Ui): string {
    return `Next alert in ${spanText(next.dt, nowDt)} at ${time(next.dt, ui)}`
  }
}
