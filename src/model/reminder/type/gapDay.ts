/** Reminders of the next feed or pump session: some time after the latest one began, but never at night. */

import { nextByGap } from '~/commons/reminder/next'
import type { Reminder, ReminderNext } from '~/commons/reminder/types'
import type { Track } from '~/commons/types'
import { type Icons, layers } from '~/static'
import type { Ui } from '~/ui/uiConfig'
import { HOUR } from '~/util/date'
import { duration } from '~/util/format'
import type { FormErrorMap } from '~/util/formError'
import { nextText, RecurringReminderTypeItem } from './ReminderTypeItem'

/**
 * What nextText builds its sentence from: `now` stands alone when less than a minute is left,
 * `past` is followed by "by" and the span, `next` by "in", the span and the time of day.
 */
interface Words {
  now: string
  past: string
  next: string
}

/**
 * The next time hangs on the latest record, so there is at most one notification, made by the
 * inherited toNextNotificationz, and none is known at the save. Subclasses supply the words, the
 * error code and the activity.
 */
abstract class GapDayReminderTypeItem extends RecurringReminderTypeItem {
  readonly maxDuration = 8 * HOUR
  protected abstract readonly words: Words
  protected abstract readonly errorCode: string

  override formError({ duration }: Reminder): FormErrorMap | undefined {
    // A missing, zero or negative duration is an error, and so is one above the limit; exactly 8
    // hours passes. `duration` is the reminder's field here, whereas summary calls the imported
    // formatter of that name.
    return duration && duration > 0 && duration <= this.maxDuration ? undefined : { duration: this.errorCode }
  }

  override getNotificationKeyz({ notificationKey }: Reminder): string[] {
    return notificationKey ? [notificationKey] : []
  }

  override supportsToNextNotificationz(_reminder: Reminder): boolean {
    return true
  }

  override toDetailParams(
    reminder: Reminder,
    trackz: readonly Track[] | undefined,
    nowDt: Date,
  ): ReminderNext | undefined {
    // An unknown list counts as an empty one here. The list's text doesn't get this far without
    // records: computeNext stops first, and summary is shown instead.
    return nextByGap(reminder, trackz ?? [], nowDt)
  }

  protected override summary(reminder: Reminder): string {
    return `${duration(reminder.duration ?? 0)} recurring reminder`
  }

  protected override nextText(next: ReminderNext, nowDt: Date, ui: Ui): string {
    return nextText(next, nowDt, ui, this.words)
  }
}

export class FeedGapDayReminderTypeItem extends GapDayReminderTypeItem {
  override readonly label = 'Feed'
  override readonly desc = 'Set reminders based on the start time of the previous feeding session.'
  override readonly colorKey = 'sunnyYellow'
  override readonly navTarget = '/activity/reminder/feedGapDay'
  override readonly trackGroupKey = 'FEED'
  override readonly isOnePerChild = true
  protected override readonly errorCode = 'outOfRange_feedGapDay'
  protected override readonly words = { now: 'Next feeding now', past: 'Past feeding', next: 'Next feeding' }
  protected override readonly icons: Icons = layers('section/sectionicon_feedbottle')

  constructor() {
    super('FEED_GAP_DAY')
  }
}

/** One for the user: pumping belongs to no profile. */
export class PumpGapDayReminderTypeItem extends GapDayReminderTypeItem {
  override readonly label = 'Pump'
  override readonly desc = 'Set reminders based on the start time of the previous pump session.'
  override readonly colorKey = 'dustyRose'
  override readonly navTarget = '/activity/reminder/pumpGapDay'
  override readonly trackGroupKey = 'PUMP'
  /**
   * Makes the plan look at every profile of type 'CHILD' and take the one with the latest session,
   * instead of looking up a childKey.
   */
  override readonly isOneForAllChildren = true
  protected override readonly errorCode = 'outOfRange_pumpGapDay'
  protected override readonly words = { now: 'Next session now', past: 'Past session', next: 'Next session' }
  protected override readonly icons: Icons = layers('section/sectionicon_pump')

  constructor() {
    super('PUMP_GAP_DAY')
  }

  /**
   * Leaves out the profile's name, which the inherited label would append.
   */
  override formatLabel(): string {
    return 'Pump Reminder'
  }
}
