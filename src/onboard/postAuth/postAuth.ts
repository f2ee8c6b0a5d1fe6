import type { GenderKey } from '~/model/childType'
import type { LocalConfig } from '~/model/userModel/UserModel'
import type { FormErrorMap } from '~/util/formError'
import { isObject } from '~/util/value'

/** A baby as it is entered before it has a profile. */
export interface ChildData {
  name: string
  birthDate: Date | null
  genderKey: GenderKey | null
}

/** What a new user has answered so far, kept on the device until they log out. Null and absent both stand for no answer. */
export interface PostAuth {
  createdFamilyKey?: string | null
  /** A baby that is still expected. */
  childData?: ChildData | null
  shouldFamilyTrack?: true | null
  shouldFamilyInvitePrompt?: true | null
  shouldFamilyInvite?: true | null
  shouldSelfCreate?: true | null
  shouldSelfTrack?: true | null
  shouldAckSetupComplete?: boolean | null
  notificationPermissionRequested?: boolean | null
  shouldTrackPregnancy?: boolean | null
  pregnancyTrackingConfirmed?: true | null
  skippedFamilyInviteSelf?: true | null
  joinedFamily?: true | null
  /** Why the last invitation could not be accepted. */
  joinError?: FormErrorMap | null
}

export function readPostAuth(localConfig: LocalConfig | null | undefined): PostAuth {
  const stored = localConfig?.postAuth
  if (!isObject(stored)) return {}
  const { childData, ...answers } = stored as PostAuth
  return childData ? { ...answers, childData: { ...childData, birthDate: toDate(childData.birthDate) } } : answers
}

/** Storage turns dates into text. */
function toDate(stored: Date | string | null | undefined): Date | null {
  const date = stored ? new Date(stored) : null
  return date && !Number.isNaN(date.getTime()) ? date : null
}
