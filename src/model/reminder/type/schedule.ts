/** By what a reminder's times are set: the clock, or how long the baby has been awake. */

import { setTimePartialAfter, toDayBeginEndDt } from '~/commons/reminder/dayWindow'
import { forName, nextByWakeWindow, withoutForgotten } from '~/commons/reminder/next'
import type {
  Reminder,
  ReminderDbObj,
  ReminderNext,
  ReminderNotification,
  ReminderTypeKey,
  ScheduleTypeKey,
} from '~/commons/reminder/types'
import type { Track } from '~/commons/types'
import { assert } from '~/util/assert'
import { emoji } from '~/util/char'
import { beginOfMinute, minDt, type TimePartial } from '~/util/date'
import { EnumItem, type EnumOf } from '~/util/enum'
import { dict } from '~/util/value'

/**
 * One way of setting the times within a reminder type. The two flags tell when notifications can
 * be made: at the save, by toNotificationz, or later from the latest records. An item that sets
 * the first must also implement that method.
 */
export abstract class ScheduleTypeItem extends EnumItem {
  declare readonly key: ScheduleTypeKey
  abstract readonly label: string
  readonly supportsToNotificationz: boolean = false
  readonly supportsToNextNotificationz: boolean = false
  abstract toDetailParams(
    reminder: Reminder,
    trackz: readonly Track[] | undefined,
    nowDt: Date,
  ): ReminderNext | undefined
  toNotificationz?(reminder: Reminder, stored: ReminderDbObj, nowDt: Date): ReminderNotification[]
}

export interface ScheduleTypes extends EnumOf<ScheduleTypeItem> {
  /** Nothing for a reminder of another type. */
  of(reminder: Reminder | null | undefined): ScheduleTypeItem | undefined
}

/**
 * Lookup for the schedules of a single reminder type; `standard` applies to a reminder that has no
 * scheduleTypeKey.
 */
export function toScheduleTypes(
  type: ReminderTypeKey,
  standard: ScheduleTypeKey,
  all: readonly ScheduleTypeItem[],
): ScheduleTypes {
  const byKey = dict<ScheduleTypeItem | undefined>(all.map((item) => [item.key, item]))
  return {
    all,
    allKeyz: all.map(({ key }) => key),
    byKey,
    // The type is tested first because the key alone is ambiguous: 'FIXED' belongs to both the nap
    // and the custom schedule.
    of: (reminder) => (reminder?.type === type ? byKey[reminder.scheduleTypeKey ?? standard] : undefined),
  }
}

/** Notifications at fixed times, each coming again every day. */
function toDaily(
  reminder: Reminder,
  stored: ReminderDbObj,
  nowDt: Date,
  entries: readonly { time: TimePartial; text: string }[],
): ReminderNotification[] {
  const { childName, disabled, isHidden, notificationKeyz = [], scheduleTimePartialz = [] } = reminder
  // Comes before the assertion, so a reminder that is off or hidden may lack its keys.
  if (disabled || isHidden) return []
  // The extra key is for bedtime: two naps take the first two keys and bedtime the third. A custom
  // reminder has no such entry and leaves its last key unused.
  assert(notificationKeyz.length > scheduleTimePartialz.length, 'a reminder needs one more notification key than times')
  // Keys go by position. The first ring is strictly after `nowDt`: saved at 9:00, a time of 8:00
  // starts tomorrow and one of 20:00 today, and from then on each repeats daily.
  return entries.map(({ time, text }, i) => {
    const message = text + forName(childName)
    const key = notificationKeyz[i] as string
    return {
      date: setTimePartialAfter(nowDt, time),
      key,
      message,
      repeatType: 'day',
      time,
      userInfo: { reminder: stored, toast: message },
    }
  })
}

export class NapFixedScheduleTypeItem extends ScheduleTypeItem {
  override readonly label = 'Fixed Times'
  override readonly supportsToNotificationz = true

  constructor() {
    super('FIXED')
  }

  override toDetailParams(
    { nightBeginEnd, scheduleTimePartialz = [] }: Reminder,
    sleepz: readonly Track[] = [],
    nowDt: Date,
  ): ReminderNext | undefined {
    // Without a night there is no day to place the naps in, though toNotificationz still rings for
    // them.
    if (!nightBeginEnd) return undefined
    const minute = beginOfMinute(nowDt)
    const { dayBeginDt, dayEndDt } = toDayBeginEndDt(nightBeginEnd, minute)
    const [latest] = withoutForgotten(sleepz, nowDt)
    // asleep
    if (latest && !latest.endDt) return undefined
    const awakeDt = latest?.endDt && beginOfMinute(latest.endDt)
    // Bedtime has passed. A sleep that ended after it answers the reminder; otherwise it is
    // overdue. With bedtime at 19:00 and the last sleep over at 14:00, 19:20 gives 19:00 with
    // `after` true, and so does 2:00, as the day changes only at the night's end.
    if (minute >= dayEndDt)
      return awakeDt && awakeDt >= dayEndDt ? undefined : { after: true, dt: dayEndDt, type: 'night' }
    // The first nap time after the last waking. With naps at 9:30 and 13:00 and a sleep that ended
    // at 10:45, it is 13:00. Times are taken in list order, so they should ascend from the morning
    // on.
    const dt = scheduleTimePartialz
      .map((time) => setTimePartialAfter(dayBeginDt, time))
      .find((napDt) => !awakeDt || napDt > awakeDt)
    // At 13:10 that nap is overdue. When no nap is left, bedtime is next, and it can't be overdue,
    // since the check above has returned by then.
    return dt ? { after: minute >= dt, dt, type: 'sleepGap' } : { after: false, dt: dayEndDt, type: 'night' }
  }

  override toNotificationz(reminder: Reminder, stored: ReminderDbObj, nowDt: Date): ReminderNotification[] {
    const naps = (reminder.scheduleTimePartialz ?? []).map((time) => ({ time, text: `${emoji.bed} Nap Reminder` }))
    const bedtime = reminder.nightBeginEnd
      ? [{ time: reminder.nightBeginEnd.begin, text: `${emoji.bed} Bedtime Reminder` }]
      : []
    // Bedtime follows the naps, so it takes the key right after theirs.
    return toDaily(reminder, stored, nowDt, [...naps, ...bedtime])
  }
}

export class WakeWindowScheduleTypeItem extends ScheduleTypeItem {
  override readonly label = 'Wake Windows'
  override readonly supportsToNextNotificationz = true

  constructor() {
    super('WAKE_WINDOW')
  }

  /**
   * Hangs on the records alone, so there is no toNotificationz and a save schedules nothing.
   */
  override toDetailParams(reminder: Reminder, trackz: readonly Track[] = [], nowDt: Date): ReminderNext | undefined {
    return nextByWakeWindow(reminder, trackz, nowDt)
  }
}

export class CustomFixedScheduleTypeItem extends ScheduleTypeItem {
  override readonly label = 'Fixed Times'
  override readonly supportsToNotificationz = true

  constructor() {
    super('FIXED')
  }

  override toDetailParams(
    { scheduleTimePartialz = [] }: Reminder,
    _trackz: readonly Track[] | undefined,
    nowDt: Date,
  ): ReminderNext | undefined {
    // The earliest of all, whatever their order: with 8:00 and 20:00 it is 20:00 at 9:00, and 8:00
    // tomorrow at 21:00. During the minute 8:00 itself it is already 20:00.
    const dt = minDt(...scheduleTimePartialz.map((time) => setTimePartialAfter(beginOfMinute(nowDt), time)))
    // Without `after`, since no record can answer it and it is never overdue.
    return dt && { dt }
  }

  override toNotificationz(reminder: Reminder, stored: ReminderDbObj, nowDt: Date): ReminderNotification[] {
    const { name, scheduleTimePartialz = [] } = reminder
    // Without a name it is just "Reminder"; toDaily appends the child's name.
    const text = `${emoji.alarmClock} ${name ? `${name} ` : ''}Reminder`
    return toDaily(
      reminder,
      stored,
      nowDt,
      scheduleTimePartialz.map((time) => ({ time, text })),
    )
  }
}
