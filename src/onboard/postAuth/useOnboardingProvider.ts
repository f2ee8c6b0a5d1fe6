import { useMemo, useState } from 'react'
import { useChildz, useFamilySelfKey, useLocalConfig, useRootModel } from '~/component/model'
import type { ListedChild } from '~/model/childType'
import { findOwnProfile } from '~/model/userModel/ownProfile'
import { type OnboardingOperations, toOperations } from './onboarding'
import { type PostAuth, readPostAuth } from './postAuth'

/** What the screens are told besides the answers. */
interface OnboardingValues {
  /** The family that was made for the baby. */
  familyKey: string | null
  /** The user's own profile. */
  childKey: string | null
  pregnancyOnly: boolean
  notificationPermissionRequested: boolean | null
  shouldTrackPregnancy: boolean | null | undefined
}

export interface OnboardingProvider extends OnboardingOperations {
  readonly state: PostAuth
  readonly params: OnboardingValues
  /** Several records make a family. Until the last is written, the facts lead to other questions, and the screen stays. */
  readonly isCreatingFamily: boolean
  readonly beginCreateFamily: () => void
}

export function useOnboardingProvider(): OnboardingProvider {
  const rootModel = useRootModel()
  const { childz } = useChildz()
  const { familySelfKey } = useFamilySelfKey()
  const { localConfig } = useLocalConfig()
  const operations = useMemo(() => toOperations(rootModel), [rootModel])
  const [hasBegun, setBegun] = useState(false)
  return useMemo(() => {
    const state = readPostAuth(localConfig)
    return {
      ...operations,
      state,
      params: toValues(state, childz ?? [], familySelfKey),
      isCreatingFamily: hasBegun && !state.createdFamilyKey,
      beginCreateFamily: () => setBegun(true),
    }
  }, [operations, childz, familySelfKey, localConfig, hasBegun])
}

function toValues(state: PostAuth, childz: readonly ListedChild[], familySelfKey: string | null): OnboardingValues {
  const self = findOwnProfile(childz, familySelfKey)
  return {
    familyKey: state.createdFamilyKey ?? null,
    childKey: self?.key ?? null,
    // who joins has no profile until the family has arrived, and only babies are shared
    pregnancyOnly: !state.joinedFamily && !childz.some(({ childTypeKey }) => childTypeKey !== 'PREGNANCY'),
    notificationPermissionRequested: state.notificationPermissionRequested ?? null,
    shouldTrackPregnancy: state.shouldTrackPregnancy,
  }
}
