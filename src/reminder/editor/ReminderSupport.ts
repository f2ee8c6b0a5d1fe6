import { tagClick } from '~/client/tag'
import type { Reminder } from '~/commons/reminder/types'
import { FormSupport } from '~/component/form/FormSupport'
import { askToConfirm } from '~/kit/sheet/askToConfirm'
import type { ListedChild } from '~/model/childType'
import type { ReminderzModel } from '~/model/reminder/reminderzModel'
import type { Maybe } from '~/util/maybe'

/** As much of the user as the editors need. */
export interface ReminderOwner {
  childz(): { get(): Promise<Maybe<readonly ListedChild[]>> }
  reminderz(): ReminderzModel
}
export interface ReminderParams {
  childKey?: string
  reminderKey?: string
}

/** What the editors of all kinds of reminder do alike. */
export abstract class ReminderSupport<Form extends object> extends FormSupport<Form> {
  protected readonly params: ReminderParams
  protected readonly reminderKey: string
  protected readonly reminderz: ReminderzModel
  protected readonly tagBase: string
  private readonly user: ReminderOwner

  constructor(tagBase: string, user: ReminderOwner, params: ReminderParams) {
    super()
    this.params = params
    this.reminderz = user.reminderz()
    this.reminderKey = params.reminderKey ?? this.reminderz.createReminderKey()
    this.tagBase = tagBase
    this.user = user
  }

  override async cancel(): Promise<void> {
    tagClick(`cancel_${this.tagBase}`)
  }

  override async save(form: Form): Promise<void> {
    tagClick(`save_${this.tagBase}`)
    await this.reminderz.setItem(this.reminderKey, { ...(await this.toReminder(form)), key: this.reminderKey })
  }

  override async delete(): Promise<void> {
    const question = { title: 'Delete', body: 'Do you want to delete this reminder?', confirmLabel: 'Delete' }
    if (!(await askToConfirm(question))) throw this.error({})
    await this.reminderz.setItem(this.reminderKey, null)
  }

  /** Fails for a form that can't be stored. */
  protected abstract toReminder(form: Form): Promise<Reminder>

  protected async readChildz(): Promise<readonly ListedChild[]> {
    return (await this.user.childz().get()) ?? []
  }

  /** Without its baby when that profile is gone. */
  protected async readStored(): Promise<Reminder | undefined> {
    const [stored, childz] = await Promise.all([this.reminderz.getItem(this.reminderKey), this.readChildz()])
    if (!stored) return undefined
    return { ...stored, key: this.reminderKey, childKey: childz.find(({ key }) => key === stored.childKey)?.key }
  }

  /** What a record says of its baby. The profile may have gone while the sheet was open: closing would look like saved. */
  protected babyFields(childKey: string | undefined, childz: readonly ListedChild[]): Reminder {
    const baby = childz.find(({ key }) => key === childKey)
    if (!baby) throw this.error({ form: 'childGone' })
    return { childKey, childName: baby.name, familyKey: baby.familyKey }
  }
}
