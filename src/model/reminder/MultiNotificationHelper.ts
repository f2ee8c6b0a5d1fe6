import type { Reminder, ReminderNotification } from '~/commons/reminder/types'
import { assert } from '~/util/assert'
import { createAsyncQueue } from '~/util/async'
import { ReminderType } from './type'

/** The notification bridge, as far as reminders need it. */
export interface ReminderBridge {
  scheduleReminderNotification(notification: ReminderNotification): Promise<void>
  cancelReminderNotificationz(keyz: readonly string[]): Promise<void>
}

/**
 * All work on reminder notifications, one after the other: a save cancels what it replaces before the planner, which learns
 * of the save, schedules anew. The other way round the reminder would stay silent.
 */
export const reminderQueue = createAsyncQueue()

/** Collects what one pass cancels and schedules. A key that is both removed and added is scheduled anew, never cancelled. */
export class MultiNotificationHelper {
  readonly nativeN10n: ReminderBridge
  toAdd = new Map<string, ReminderNotification>()
  toRemKeyz = new Set<string>()

  constructor(nativeN10n: ReminderBridge) {
    this.nativeN10n = nativeN10n
  }

  reset(): void {
    this.toAdd = new Map()
    this.toRemKeyz = new Set()
  }

  removeNotificationKeyzFor(reminder: Reminder | null | undefined): void {
    for (const key of ReminderType.of(reminder)?.getNotificationKeyz(reminder as Reminder) ?? []) {
      assert(!this.toAdd.has(key), `notification ${key} was already added`)
      this.toRemKeyz.add(key)
    }
  }

  addNotificationz(notificationz: readonly ReminderNotification[]): void {
    for (const notification of notificationz) {
      this.toAdd.set(notification.key, notification)
      this.toRemKeyz.delete(notification.key)
    }
  }

  async applyAndClear(): Promise<void> {
    const { nativeN10n, toAdd, toRemKeyz } = this
    this.reset()
    await Promise.all([
      ...[...toAdd.values()].map((notification) => nativeN10n.scheduleReminderNotification(notification)),
      nativeN10n.cancelReminderNotificationz([...toRemKeyz]),
    ])
  }
}
