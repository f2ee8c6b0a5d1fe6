/** The user's reminders. They live on this device only, and their notifications follow every change. */

import type { Reminder, ReminderDbObj } from '~/commons/reminder/types'
import { LocalStorageMapModel } from '~/model/util'
import * as nativeN10n from '~/native/notification'
import { now } from '~/util/clock'
import { beginOfMinute } from '~/util/date'
import { safeKey } from '~/util/dbKey'
import { createId } from '~/util/text'
import { type Dict, isEmpty, isObject } from '~/util/value'
import { MultiNotificationHelper, reminderQueue } from './MultiNotificationHelper'
import { ReminderType } from './type'

export { MultiNotificationHelper, type ReminderBridge } from './MultiNotificationHelper'

export type Reminderz = Dict<Reminder>

/**
 * One map under one storage key, so each change is a read and a rewrite of the whole. The public
 * writers put their work into reminderQueue; inside such a job only the private storeItemz and
 * clearAll are called, since setItemz or clear would queue a second job for the first to wait on.
 */
export class ReminderzModel extends LocalStorageMapModel<Reminderz> {
  readonly userKey: string

  constructor(userKey: string) {
    super(`${safeKey(userKey)}.reminderz`)
    this.userKey = userKey
  }

  /** Nothing for a type that this app doesn't know. */
  static fromDbObj(stored: ReminderDbObj, key: string): Reminder | undefined {
    const type = isObject(stored) ? ReminderType.of(stored) : undefined
    // The type goes last, so that a record stored without one comes out as 'SIMPLE'.
    return type && { ...type.fromDbObj(stored, key), type: type.key }
  }

  static toDbObj(reminder: Reminder): ReminderDbObj | undefined {
    const type = ReminderType.of(reminder)
    return type && { ...type.toDbObj(reminder), type: type.key }
  }

  createNotificationKey(): string {
    return nativeN10n.createNotificationKey()
  }

  createReminderKey(): string {
    return createId(now().getTime())
  }

  /** Stores the changes (null deletes) and brings the notifications in line. */
  override setItemz(changes: { [reminderKey: string]: Reminder | null | undefined }): Promise<Partial<Reminderz>> {
    return reminderQueue.add(() => this.storeItemz(changes))
  }

  /** Stores those reminders again of which `next` gives another one. */
  renew(next: (reminder: Reminder) => Reminder): Promise<void> {
    return reminderQueue.add(async () => {
      // Read inside the job, so that it sees what earlier jobs saved. Change is told by identity:
      // `next` must return the very same object for a reminder that stays as it is, as
      // followProfile does.
      const renewed = Object.entries(await this.get()).flatMap(([key, reminder]) => {
        const change = next(reminder)
        return change === reminder ? [] : [[key, change] as const]
      })
      // Even an empty change would make storeItemz rewrite the map and drop expired reminders.
      if (renewed.length > 0) await this.storeItemz(Object.fromEntries(renewed))
    })
  }

  override clear(): Promise<void> {
    return reminderQueue.add(() => this.clearAll())
  }

  /**
   * Takes the changed reminders out of the kept ones, drops the expired among the rest, then puts
   * the new versions in. Returns just the deleted ones, as they were before. Must run inside a
   * reminderQueue job.
   */
  private async storeItemz(changes: {
    [reminderKey: string]: Reminder | null | undefined
  }): Promise<Partial<Reminderz>> {
    const kept = { ...(await this.get()) }
    const saved: Reminderz = {}
    const removed: Partial<Reminderz> = {}
    const batch = new MultiNotificationHelper(nativeN10n)
    const nowDt = beginOfMinute(now())
    // all cancelling comes first: two reminders of one change may exchange their keys
    for (const [key, change] of Object.entries(changes)) {
      // Both versions are cancelled, as an edit may bring other notification keys than the stored
      // reminder has.
      batch.removeNotificationKeyzFor(change && { ...change, key })
      batch.removeNotificationKeyzFor(kept[key])
      if (!change && kept[key]) removed[key] = kept[key]
      delete kept[key]
    }
    const rest = this.removeExpired(kept, batch, nowDt)
    for (const [key, change] of Object.entries(changes)) {
      const type = ReminderType.of(change)
      // A deletion or an unknown type ends here: its old version has already left `kept`, so
      // nothing of it is stored.
      if (!change || !type) continue
      const reminder = { ...change, key, type: type.key }
      saved[key] = reminder
      // Feed and pump reminders have no toNotificationz: saving one cancels its notification here
      // but doesn't schedule the next, which needs the records.
      batch.addNotificationz(type.toNotificationz?.(reminder, ReminderzModel.toDbObj(reminder) ?? {}, nowDt) ?? [])
    }
    const reminderz = { ...rest, ...saved }
    // Stored before the batch is applied: if `set` fails, the batch's changes to the notifications
    // aren't made.
    await (isEmpty(reminderz) ? this.clearAll() : this.set(reminderz))
    await batch.applyAndClear()
    return removed
  }

  private async clearAll(): Promise<void> {
    // Read before the entry goes, because the notification keys are found only in the stored
    // reminders.
    const reminderz = Object.values(await this.get())
    await nativeN10n.cancelReminderNotificationz(
      reminderz.flatMap((reminder) => ReminderType.of(reminder)?.getNotificationKeyz(reminder) ?? []),
    )
    await super.clear()
  }

  /** One-time reminders that have fired. */
  private removeExpired(reminderz: Reminderz, batch: MultiNotificationHelper, nowDt: Date): Reminderz {
    const left = Object.entries(reminderz).filter(([, reminder]) => {
      const type = ReminderType.of(reminder)
      // Compared with false, because a kind without `filter` yields undefined and its reminders
      // stay.
      if (type && type.filter?.(reminder, nowDt) !== false) return true
      batch.removeNotificationKeyzFor(reminder)
      return false
    })
    return Object.fromEntries(left)
  }

  protected override rawVal(raw: string | null): Reminderz {
    const stored = Object.entries(super.rawVal(raw) as Dict<ReminderDbObj>)
    return Object.fromEntries(
      stored.flatMap(([key, value]) => {
        // A record of an unknown type is left out on reading, so the next save writes the map
        // without it.
        const reminder = ReminderzModel.fromDbObj(value, key)
        return reminder ? [[key, reminder]] : []
      }),
    )
  }

  protected override valRaw(reminderz: Reminderz | null | undefined): string | null {
    if (!reminderz) return null
    return JSON.stringify(
      Object.fromEntries(Object.entries(reminderz).map(([key, reminder]) => [key, ReminderzModel.toDbObj(reminder)])),
    )
  }
}
