/** The models of the signed-in user, each as a hook. */

import type { Reminder } from '~/commons/reminder/types'
import type { UserModel } from '~/model/userModel/UserModel'
import type { LocalStorageMapModel } from '~/model/util'
import type { ModelEmitter } from '~/model/util/observable'
import { type HandlerTable, modelHook, type None, settingsHook } from './modelHook'

/**
 * Builds a hook on a model that `pick` takes from the signed-in user. The underscore stands for
 * the properties, which these hooks don't need. A handler gets the model first and then the
 * caller's arguments; its type follows from what `pick` returns, so calling a method the model
 * lacks doesn't compile.
 */
const ofUser = <const Name extends string, M extends ModelEmitter<unknown>, H = None>(
  name: Name,
  pick: (user: UserModel) => M,
  handlers?: H & HandlerTable<M>,
) => modelHook<Name, None, M, H>(name, (_, rootModel) => pick(rootModel.user()), { handlers })

export const useChildAvatarz = ofUser('childAvatarz', (user) => user.childAvatarz())
export const useChildz = ofUser('childz', (user) => user.childz())
/**
 * Gives its value as `childz`, like `useChildz`, so a screen can change from one to the other
 * without renaming. Spread into one object, the later would replace the earlier.
 */
export const useChildzIncludeDisabled = ofUser('childz', (user) => user.childzIncludeDisabled())
export const useChildzLastTrackz = ofUser('childzLastTrackz', (user) => user.childzLastTrackz())
export const useChildzTrackSummaryDayz = ofUser('childzTrackSummaryDayz', (user) => user.childzTrackSummaryDayz())
export const useDeletedChildz = ofUser('deletedChildz', (user) => user.deletedChildz())
/**
 * Callers pass only the family's key. `withFamilyInvitezSelf` hands this handler on under another
 * name, so renaming it here means changing it there.
 */
export const useFamilyInvitezSelf = ofUser('familyInvitezSelf', (user) => user.familyInvitezSelf(), {
  acceptInvite: (model, familyKey: string) => model.accept(familyKey),
})
export const useFamilyKeyz = ofUser('familyKeyz', (user) => user.familyKeyz())
export const useFamilySelfKey = ofUser('familySelfKey', (user) => user.familySelfKey())
export const useFamilyUserConfigz = ofUser('familyUserConfigz', (user) => user.familyUserConfigz())
export const useNotificationConfig = ofUser('notificationConfig', (user) => user.notificationConfig())
/**
 * These handlers need nothing but the model, so callers pass no arguments.
 */
export const useRateAppConfig = ofUser('rateAppConfig', (user) => user.rateAppConfig(), {
  onAcceptRateAppPrompt: (model) => model.acceptPrompt(),
  onCancelRateAppPrompt: (model) => model.cancelPrompt(),
  onShowRateAppPrompt: (model) => model.showPrompt(),
})
/**
 * Saving and deleting both go through `setItem`; null in place of the reminder marks the deletion.
 */
export const useReminderz = ofUser('reminderz', (user) => user.reminderz(), {
  onSaveReminder: (model, reminderKey: string, reminder: Reminder) => model.setItem(reminderKey, reminder),
  onDeleteReminder: (model, reminderKey: string) => model.setItem(reminderKey, null),
})
export const useUserSelf = ofUser('userSelf', (user) => user.userSelf())

/** The user's settings on this device. */
const ofDevice = <const Name extends string, C extends object>(
  name: Name,
  pick: (user: UserModel) => LocalStorageMapModel<C>,
) => settingsHook<Name, None, C>(name, (_, rootModel) => pick(rootModel.user()))

/**
 * These models hang on the same user, but `ofDevice` accepts only a `LocalStorageMapModel`, and it
 * takes no handlers: `settingsHook` gets just the name and the way to the model.
 */
export const useLocalActivityConfig = ofDevice('localActivityConfig', (user) => user.localActivityConfig())
export const useLocalConfig = ofDevice('localConfig', (user) => user.localConfig())
export const useLocalHistoryConfig = ofDevice('localHistoryConfig', (user) => user.localHistoryConfig())
export const useLocalPregnancyConfig = ofDevice('localPregnancyConfig', (user) => user.localPregnancyConfig())
export const useLocalWatchConfig = ofDevice('localWatchConfig', (user) => user.localWatchConfig())
