import { forName, toNextAlert } from '~/commons/reminder/next'
import type {
  Reminder,
  ReminderDbObj,
  ReminderNext,
  ReminderNotification,
  ReminderTypeKey,
} from '~/commons/reminder/types'
import type { Track, TrackGroupKey } from '~/commons/types'
import type { ReminderEditorRoute } from '~/navigation/params'
import type { NavTarget } from '~/navigation/target'
import type { Icons } from '~/static'
import { getImageProps } from '~/track/getImageProps'
import type { ImageLayer, ImagePropsOptions } from '~/track/types'
import type { ColorKey } from '~/ui/palette'
import type { Ui } from '~/ui/uiConfig'
import { duration as between } from '~/util/date'
import { EnumItem } from '~/util/enum'
import { duration, time } from '~/util/format'
import type { FormErrorMap } from '~/util/formError'
import type { ReminderDetail, ReminderDetailOptions, ReminderSectionNext } from './types'

/** One kind of reminder: how it is stored, shown and turned into notifications. */
export abstract class ReminderTypeItem extends EnumItem {
  declare readonly key: ReminderTypeKey
  abstract readonly label: string
  abstract readonly desc: string
  abstract readonly colorKey: ColorKey
  /** Route of the editor. */
  abstract readonly navTarget: ReminderEditorRoute
  protected abstract readonly icons: Icons
  /** The activity whose records it follows; "CUSTOM" is none. */
  readonly trackGroupKey: TrackGroupKey | 'CUSTOM' | undefined
  readonly canDisable: boolean = false
  readonly canEdit: boolean = true
  readonly isOneTimeReminder: boolean = false
  readonly isOnePerChild: boolean = false
  readonly isOneForAllChildren: boolean = false

  abstract formatLabel(reminder: Reminder, ui?: Ui): string
  /** All notifications that it may have scheduled. */
  abstract getNotificationKeyz(reminder: Reminder): string[]
  abstract inActiveCount(reminder: Reminder, nowDt: Date): boolean
  abstract toDetail(reminder: Reminder, nowDt: Date, ui: Ui, options?: ReminderDetailOptions): ReminderDetail

  fromDbObj(stored: ReminderDbObj, key: string): Reminder {
    return { ...stored, key } as Reminder
  }

  toDbObj(reminder: Reminder): ReminderDbObj {
    return { ...reminder }
  }

  readonly getImageProps = (ui: Ui, options?: ImagePropsOptions): ImageLayer[] =>
    getImageProps({ ...this.icons, colorKey: this.colorKey }, ui, options)

  // ---- operations that only some kinds have: callers test for them first
  /** False: it is over, and is dropped at the next save. */
  filter?(reminder: Reminder, nowDt: Date): boolean
  formError?(reminder: Reminder): FormErrorMap | undefined
  getChildKey?(reminder: Reminder): string | undefined
  getNavTarget?(at: { childKey?: string; reminderKey: string }): NavTarget
  /** Whether its next notification follows from the latest records. */
  supportsToNextNotificationz?(reminder: Reminder): boolean
  toNextNotificationz?(
    reminder: Reminder,
    stored: ReminderDbObj,
    trackz: readonly Track[],
    child: { name?: string | null } | null | undefined,
    nowDt: Date,
  ): ReminderNotification[]
  /** Whether its notifications are known when it is saved. */
  supportsToNotificationz?(reminder: Reminder): boolean
  toNotificationz?(reminder: Reminder, stored: ReminderDbObj, nowDt: Date): ReminderNotification[]
  toDetailParams?(reminder: Reminder, trackz: readonly Track[] | undefined, nowDt: Date): ReminderNext | undefined
  toSummarySectionNext?(
    reminder: Reminder,
    trackz: readonly Track[],
    nowDt: Date,
    ui: Ui,
    options?: object,
  ): ReminderSectionNext | undefined
}

/** What the four kinds share that come again. */
export abstract class RecurringReminderTypeItem extends ReminderTypeItem {
  override readonly canDisable: boolean = true

  /** What the list says while there is no next time. */
  protected abstract summary(reminder: Reminder, ui: Ui): string
  protected abstract nextText(next: ReminderNext, nowDt: Date, ui: Ui): string
  abstract override toDetailParams(
    reminder: Reminder,
    trackz: readonly Track[] | undefined,
    nowDt: Date,
  ): ReminderNext | undefined

  override formatLabel({ childName }: Reminder): string {
    return `${this.label} Reminder${forName(childName)}`
  }

  override getChildKey({ childKey }: Reminder): string | undefined {
    return childKey
  }

  override getNavTarget({ childKey, reminderKey }: { childKey?: string; reminderKey: string }): NavTarget {
    return { routeName: this.navTarget, params: { childKey, reminderKey } }
  }

  override inActiveCount({ disabled }: Reminder, _nowDt: Date): boolean {
    return !disabled
  }

  override toNextNotificationz(
    reminder: Reminder,
    stored: ReminderDbObj,
    trackz: readonly Track[],
    child: { name?: string | null } | null | undefined,
    nowDt: Date,
  ): ReminderNotification[] {
    const alert = toNextAlert({ ...reminder, type: this.key }, trackz, child?.name, nowDt)
    return alert ? [{ ...alert, userInfo: { reminder: stored, toast: alert.message } }] : []
  }

  override toDetail(reminder: Reminder, nowDt: Date, ui: Ui, { trackz }: ReminderDetailOptions = {}): ReminderDetail {
    const { disabled, key } = reminder
    const next = disabled ? undefined : this.computeNext(reminder, trackz, nowDt)
    const detail = disabled ? 'Reminder off' : next ? this.nextText(next, nowDt, ui) : this.summary(reminder, ui)
    return { detail, disabled, getImageProps: this.getImageProps, key, label: this.formatLabel(reminder) }
  }

  override toSummarySectionNext(
    reminder: Reminder,
    trackz: readonly Track[],
    nowDt: Date,
    ui: Ui,
  ): ReminderSectionNext | undefined {
    const next = reminder.disabled ? undefined : this.toDetailParams(reminder, trackz, nowDt)
    if (!next) return undefined
    const { key = '', name } = reminder
    return {
      body: this.nextText(next, nowDt, ui),
      key,
      name: name ?? undefined,
      navTarget: { routeName: '/activity/reminders' },
    }
  }

  protected computeNext(
    reminder: Reminder,
    trackz: readonly Track[] | undefined,
    nowDt: Date,
  ): ReminderNext | undefined {
    return trackz && this.toDetailParams(reminder, trackz, nowDt)
  }
}

/** Between the two as a clock shows them: at 10:50 and some seconds, 11:00 is ten minutes away, not nine. */
export const spanText = (dt: Date, nowDt: Date): string => duration(Math.abs(between(nowDt, dt, { minutes: true })))

/** "Next nap in 2h 5m at 3:05 PM": how far it is, in the words of the kind. */
export function nextText(
  { after, dt }: ReminderNext,
  nowDt: Date,
  ui: Ui,
  words: { now: string; past: string; next: string; at?: boolean },
): string {
  const span = spanText(dt, nowDt)
  if (span === '0m') return words.now
  if (after) return `${words.past} by ${span}`
  return `${words.next} in ${span}${words.at === false ? '' : ` at ${time(dt, ui)}`}`
}
