import { tagEvent } from '~/client/tag'
import type { Reminder } from '~/commons/reminder/types'
import type { TrackGroupKey } from '~/commons/types'
import { now } from '~/util/clock'
import { addDuration, beginOfMinute, HOUR, MINUTE } from '~/util/date'
import { ReminderSupport } from '../editor/ReminderSupport'

export interface SimpleForm {
  /** From now, in ms. */
  duration: number
  trackGroupKey: TrackGroupKey | null
}

export class SimpleReminderSupport extends ReminderSupport<SimpleForm> {
  override createEmptyForm(): SimpleForm {
    return { duration: 2 * HOUR, trackGroupKey: null }
  }

  protected override async toReminder({ duration, trackGroupKey }: SimpleForm): Promise<Reminder> {
    // whoever waits for a minute watches the clock, and expects it when that turns
    const beginDt = duration < 2 * MINUTE ? beginOfMinute(now()) : now()
    tagEvent(`create_${this.tagBase}`, { ms: duration, ...(trackGroupKey && { type: trackGroupKey }) })
    const notificationKey = this.reminderz.createNotificationKey()
    return { beginDt, endDt: addDuration(beginDt, duration), notificationKey, trackGroupKey, type: 'SIMPLE' }
  }
}
