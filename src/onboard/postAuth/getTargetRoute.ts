/** Which question a new user is asked next. Every answer is a fact, and the next question follows from the facts alone. */

import type { ChildTypeKey } from '~/commons/types'
import type { LocalConfig } from '~/model/userModel/UserModel'
import type { OnboardingParams } from '~/navigation/params'
import type { Maybe } from '~/util/maybe'
import { readPostAuth } from './postAuth'

export type OnboardingRoute = keyof OnboardingParams

interface ExistingProfile {
  readonly familyKey: string
  readonly childTypeKey?: ChildTypeKey
}

/** Null once there is nothing left to ask. */
export function getTargetRoute(
  childz: Maybe<readonly ExistingProfile[]>,
  deletedChildz: Maybe<readonly unknown[]>,
  familyInvitez: Maybe<readonly unknown[]>,
  familySelfKey: Maybe<string>,
  localConfig: Maybe<LocalConfig>,
  permission: Maybe<{ readonly alert?: Maybe<boolean>; readonly prompted?: Maybe<boolean> }>,
): OnboardingRoute | null {
  const answers = readPostAuth(localConfig)
  const { childData, createdFamilyKey, shouldTrackPregnancy } = answers
  const asksNotification = !permission?.alert && !permission?.prompted
  const last = answers.shouldAckSetupComplete ? '/postAuth/family/setupComplete' : null

  if (answers.joinedFamily) return asksNotification ? '/postAuth/family/notification' : last
  if (!childData && !childz?.length && !deletedChildz?.length && !createdFamilyKey)
    return familyInvitez?.length && !answers.skippedFamilyInviteSelf
      ? '/postAuth/family/join'
      : '/postAuth/family/create'

  // an expected baby isn't a profile yet; a family without any has been left or emptied since
  const isCreating =
    !!createdFamilyKey && (!!childData || !!childz?.some(({ familyKey }) => familyKey === createdFamilyKey))
  if (isCreating) {
    if (childData && typeof shouldTrackPregnancy !== 'boolean') return '/postAuth/family/self/pregnancyPrompt'
    if (childData && !answers.pregnancyTrackingConfirmed) return '/postAuth/family/self/pregnancyConfirm'
    if (answers.shouldFamilyTrack) return '/postAuth/family/track'
    if (!shouldTrackPregnancy && answers.shouldSelfCreate) return '/postAuth/family/self/create'
    if (!shouldTrackPregnancy && answers.shouldSelfTrack && familySelfKey) return '/postAuth/family/self/track'
  }
  if (asksNotification) return '/postAuth/family/notification'
  if (!isCreating) return null
  if (!childData && answers.shouldFamilyInvitePrompt) return '/postAuth/family/invitePrompt'
  if (!childData && answers.shouldFamilyInvite) return '/postAuth/family/invite'
  return last
}
