/** Deletes the reminders that no screen leads to any more: of a deleted profile, and of a family that the user has left. */
import type { Reminder } from '~/commons/reminder/types'
import type { ListedChild } from '~/model/childType'
import type { Reminderz, ReminderzModel } from '~/model/reminder/reminderzModel'
import { ReminderType } from '~/model/reminder/type'
import { MultiSubModel } from '~/model/util'
import type { ModelEmitter } from '~/model/util/observable'

interface Inputs {
  childzIncludeDisabled: ListedChild[]
  deletedChildz: ListedChild[]
  familyKeyz: string[]
  reminderz: Reminderz
}
type Owner = { [K in Exclude<keyof Inputs, 'reminderz'>]: () => ModelEmitter<Inputs[K]> } & {
  reminderz: () => ReminderzModel
}

export class GoneReminderzSubModel extends MultiSubModel<Owner, Inputs> {
  constructor(userModel: Owner) {
    super(
      userModel,
      {},
      {
        childzIncludeDisabled: (model) => model.childzIncludeDisabled(),
        deletedChildz: (model) => model.deletedChildz(),
        familyKeyz: (model) => model.familyKeyz(),
        reminderz: (model) => model.reminderz(),
      },
    )
  }

  protected override async update(inputs: Inputs): Promise<void> {
    const gone = Object.entries(inputs.reminderz).filter(([, reminder]) => isGone(reminder, inputs))
    if (gone.length > 0) await this.model.reminderz().setItemz(Object.fromEntries(gone.map(([key]) => [key, null])))
  }
}

/** That a profile isn't listed says nothing: it may be switched off. */
function isGone(reminder: Reminder, { childzIncludeDisabled, deletedChildz, familyKeyz }: Inputs): boolean {
  const { childKey, familyKey } = reminder
  if (familyKey && !familyKeyz.includes(familyKey)) return true
  // pumping belongs to no profile, and ends with the last baby
  if (ReminderType.of(reminder)?.isOneForAllChildren)
    return !childzIncludeDisabled.some(({ childTypeKey }) => childTypeKey === 'CHILD')
  return deletedChildz.some(({ key }) => key === childKey)
}
