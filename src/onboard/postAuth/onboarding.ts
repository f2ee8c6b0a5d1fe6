import { named } from '~/client/log'
import type { RootModel } from '~/model/rootModel/RootModel'
import type { UserModel } from '~/model/userModel/UserModel'
import { checkPermissions } from '~/native/notification'
import { createAsyncQueue } from '~/util/async'
import { FormError } from '~/util/formError'
import { isPresent } from '~/util/maybe'
import { getTargetRoute } from './getTargetRoute'
import { type ChildData, type PostAuth, readPostAuth } from './postAuth'

const log = named('onboard/postAuth/useOnboardingProvider')
const queue = createAsyncQueue()

export type OnboardingOperations = ReturnType<typeof toOperations>

/** What the screens can answer. None of them names the next screen: it follows from the answers. */
export function toOperations(rootModel: Pick<RootModel, 'user'> | null) {
  const update = async (patch: PostAuth | null) => {
    if (rootModel) await updatePostAuth(rootModel.user(), patch)
  }
  const commit = async (patch: PostAuth) => {
    await update(patch)
    if (rootModel) await completeWhenDone(rootModel.user())
  }
  return {
    update,
    reset: () => update(null),

    /** With `childData`, the family is still waiting for its baby. */
    finishCreateFamily: (createdFamilyKey: string, childData?: ChildData) =>
      commit({
        createdFamilyKey,
        childData,
        shouldFamilyTrack: true,
        shouldFamilyInvitePrompt: true,
        shouldFamilyInvite: true,
        shouldSelfCreate: true,
        shouldSelfTrack: true,
        shouldAckSetupComplete: true,
        notificationPermissionRequested: null,
      }),
    setTrackPregnancy: (shouldTrackPregnancy: boolean) => commit({ shouldTrackPregnancy }),
    setTrackPregnancyConfirmed: ({ shouldFamilyTrack }: Pick<PostAuth, 'shouldFamilyTrack'>) =>
      commit({ pregnancyTrackingConfirmed: true, shouldFamilyTrack }),
    finishCreateTracking: () => commit({ shouldFamilyTrack: null }),
    finishCreateSelf: (isTracking: boolean) => commit({ shouldSelfCreate: null, shouldSelfTrack: isTracking || null }),
    finishCreateSelfTracking: () => commit({ shouldSelfTrack: null }),
    setNotificationsRequested: ({
      notificationPermissionRequested,
    }: Pick<PostAuth, 'notificationPermissionRequested'>) => commit({ notificationPermissionRequested }),
    beginFamilyInvite: () => commit({ shouldFamilyInvitePrompt: null }),
    cancelFamilyInvite: () => commit({ shouldFamilyInvite: null, shouldFamilyInvitePrompt: null }),
    finishFamilyInvite: () => commit({ shouldFamilyInvite: null, shouldFamilyInvitePrompt: null }),
    cancelFamilyInviteSelf: () => commit({ skippedFamilyInviteSelf: true, joinError: null }),
    continuePostAuth: () => commit({ joinedFamily: true, shouldAckSetupComplete: true, joinError: null }),
    setSetupCompleteAcknowledged: () => commit({ shouldAckSetupComplete: false }),
  }
}

/** The answer comes first, since the invitation is gone before its family has arrived, and "Create a family" would flash up. */
export async function joinFamily(rootModel: RootModel, familyKey: string): Promise<void> {
  const { continuePostAuth, update } = toOperations(rootModel)
  await continuePostAuth()
  try {
    await rootModel.user().familyInvitezSelf().accept(familyKey)
  } catch (error) {
    // taken back, or the user would be welcomed to a family that they aren't in
    await update({
      joinedFamily: null,
      shouldAckSetupComplete: null,
      joinError: error instanceof FormError ? error.formError : { form: 'unknown' },
    })
    throw error
  }
}

/** Null forgets all answers, as does a patch that leaves none. */
function updatePostAuth(user: UserModel, patch: PostAuth | null): Promise<void> {
  return queue.add(async () => {
    const localConfig = user.localConfig()
    const next = patch && { ...readPostAuth(await localConfig.get()), ...patch }
    const postAuth = next && Object.values(next).some(isPresent) ? next : null
    log.debug('update postAuth', { postAuth })
    await localConfig.setItemz({ postAuth })
  })
}

/** Remembers that nothing is left to ask, so that no later start asks again. */
async function completeWhenDone(user: UserModel): Promise<void> {
  try {
    const [localConfig, childz, deletedChildz, invitez, familySelfKey] = await Promise.all([
      user.localConfig().get(),
      user.childz().get(),
      user.deletedChildz().get(),
      user.familyInvitezSelf().get(),
      user.familySelfKey().get(),
    ])
    if (localConfig.onboardingCompleted) return
    if (getTargetRoute(childz, deletedChildz, invitez, familySelfKey, localConfig, await checkPermissions())) return
    await user.localConfig().setItemz({ onboardingCompleted: true })
    log.debug('onboardingCompleted set')
  } catch (error) {
    log.warn('commit: failed post-write target evaluation', error)
  }
}
