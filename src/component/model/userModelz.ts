/** The models of the signed-in user, each as a hook and as a wrapper. */

import type { Reminder } from '~/commons/reminder/types'
import type { UserModel } from '~/model/userModel/UserModel'
import type { ModelEmitter } from '~/model/util/observable'
import { bindModel, type HandlerTable, type None } from './withModel'

const ofUser = <const Name extends string, M extends ModelEmitter<unknown>, H = None>(
  name: Name,
  pick: (user: UserModel) => M,
  handlers?: H & HandlerTable<M>,
) => bindModel<Name, None, M, H>(name, (_: None, rootModel) => pick(rootModel.user()), { handlers })

export const [useChildAvatarz, withChildAvatarz] = ofUser('childAvatarz', (user) => user.childAvatarz())
export const [useChildz, withChildz] = ofUser('childz', (user) => user.childz())
export const [useChildzIncludeDisabled, withChildzIncludeDisabled] = ofUser('childz', (user) =>
  user.childzIncludeDisabled(),
)
export const [useChildzLastTrackz, withChildzLastTrackz] = ofUser('childzLastTrackz', (user) => user.childzLastTrackz())
export const [useChildzTrackSummaryDayz, withChildzTrackSummaryDayz] = ofUser('childzTrackSummaryDayz', (user) =>
  user.childzTrackSummaryDayz(),
)
export const [useDeletedChildz, withDeletedChildz] = ofUser('deletedChildz', (user) => user.deletedChildz())
const [useInvitez, withInvitez] = ofUser('familyInvitezSelf', (user) => user.familyInvitezSelf(), {
  onAcceptFamilyInvite: (model, familyKey: string) => model.accept(familyKey),
})
export const [useFamilyKeyz, withFamilyKeyz] = ofUser('familyKeyz', (user) => user.familyKeyz())
export const [useFamilySelfKey, withFamilySelfKey] = ofUser('familySelfKey', (user) => user.familySelfKey())
export const [useFamilyUserConfigz, withFamilyUserConfigz] = ofUser('familyUserConfigz', (user) =>
  user.familyUserConfigz(),
)
export const [useNotificationConfig, withNotificationConfig] = ofUser('notificationConfig', (user) =>
  user.notificationConfig(),
)
export const [useRateAppConfig, withRateAppConfig] = ofUser('rateAppConfig', (user) => user.rateAppConfig(), {
  onAcceptRateAppPrompt: (model) => model.acceptPrompt(),
  onCancelRateAppPrompt: (model) => model.cancelPrompt(),
  onShowRateAppPrompt: (model) => model.showPrompt(),
})
export const [useReminderz, withReminderz] = ofUser('reminderz', (user) => user.reminderz(), {
  onSaveReminder: (model, reminderKey: string, reminder: Reminder) => model.setItem(reminderKey, reminder),
  onDeleteReminder: (model, reminderKey: string) => model.setItem(reminderKey, null),
})
export const [useUserSelf, withUserSelf] = ofUser('userSelf', (user) => user.userSelf())

export { withInvitez as withFamilyInvitezSelf }
export function useFamilyInvitezSelf() {
  const { onAcceptFamilyInvite: acceptInvite, ...invitez } = useInvitez()
  return { ...invitez, acceptInvite }
}
