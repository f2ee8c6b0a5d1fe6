import { tagEvent } from '~/client/tag'
import type { Reminder } from '~/commons/reminder/types'
import type { ListedChild } from '~/model/childType'
import { ReminderType } from '~/model/reminder/type'
import { setErrorInline } from '~/util/formError'
import type { Maybe } from '~/util/maybe'
import { getNightBeginEnd, type Hours } from '../editor/hours'
import { type ReminderOwner, type ReminderParams, ReminderSupport } from '../editor/ReminderSupport'

/** All in which the editors of the feed and the pump reminder differ. */
export interface GapKind {
  kind: (typeof ReminderType.byKey)['FEED_GAP_DAY' | 'PUMP_GAP_DAY']
  tagBase: string
  note: string
  hoursInfo: string
  nightOf(form: Reminder, childz: Maybe<readonly ListedChild[]>): Hours
}

export const feed: GapKind = {
  kind: ReminderType.byKey.FEED_GAP_DAY,
  tagBase: 'reminderFeedGapDay',
  note: 'Feed reminders are based on the start time of the previous feed session.',
  hoursInfo: 'Feed reminders run between these times.',
  nightOf: getNightBeginEnd,
}
export const pump: GapKind = {
  kind: ReminderType.byKey.PUMP_GAP_DAY,
  tagBase: 'reminderPumpGapDay',
  note: 'Pump reminders are based on the start time of the previous pump session.',
  hoursInfo: 'Set your pump reminder hours. The pump reminders run between these hours.',
  nightOf: ({ nightBeginEnd }) => nightBeginEnd ?? { begin: { hours: 11, minutes: 59 }, end: { hours: 0 } },
}

/** A reminder that rings some time after the latest feed or pump session began. */
export class GapSupport extends ReminderSupport<Reminder> {
  private readonly gap: GapKind

  constructor(gap: GapKind, user: ReminderOwner, params: ReminderParams) {
    super(gap.tagBase, user, params)
    this.gap = gap
  }

  override createEmptyForm(): Reminder {
    return { childKey: this.params.childKey, disabled: false, key: this.reminderKey, type: this.gap.kind.key }
  }

  override loadForm(): Promise<Reminder | undefined> {
    return this.readStored()
  }

  override canSave({ childKey, duration }: Reminder): boolean {
    return duration !== undefined && (this.gap.kind.isOneForAllChildren || childKey !== undefined)
  }

  override async formErrorInline(form: Reminder) {
    return setErrorInline(this.gap.kind.formError(form)) ?? null
  }

  protected override async toReminder(form: Reminder): Promise<Reminder> {
    const { kind, nightOf } = this.gap
    const formError = kind.formError(form)
    if (formError) throw this.error(formError)
    const { childKey, disabled, duration, notificationKey = this.reminderz.createNotificationKey() } = form
    const childz = await this.readChildz()
    const baby = !kind.isOneForAllChildren && this.babyFields(childKey, childz)
    tagEvent(`create_${this.tagBase}`, { dur: duration })
    return { ...baby, disabled, duration, nightBeginEnd: nightOf(form, childz), notificationKey, type: kind.key }
  }
}
