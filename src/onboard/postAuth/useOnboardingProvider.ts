import { useMemo } from 'react'
import { useChildz, useFamilySelfKey, useLocalConfig, useRootModel } from '~/component/model'
import type { ListedChild } from '~/model/childType'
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
}

export function useOnboardingProvider(): OnboardingProvider {
  const rootModel = useRootModel()
  const { childz } = useChildz()
  const { familySelfKey } = useFamilySelfKey()
  const { localConfig } = useLocalConfig()
  const operations = useMemo(() => toOperations(rootModel), [rootModel])
  return useMemo(() => {
    const state = readPostAuth(localConfig)
    return { ...operations, state, params: toValues(state, childz ?? [], familySelfKey) }
  }, [operations, childz, familySelfKey, localConfig])
}

function toValues(state: PostAuth, childz: readonly ListedChild[], familySelfKey: string | null): OnboardingValues {
  const self = familySelfKey ? childz.find(({ childTypeKey, familyKey }) => childTypeKey === 'PARENT' && familyKey === familySelfKey) : undefined
  return {
    familyKey: state.createdFamilyKey ?? null,
    childKey: self?.key ?? null,
    pregnancyOnly: !childz.some(({ childTypeKey }) => childTypeKey !== 'PREGNANCY'),
    notificationPermissionRequested: state.notificationPermissionRequested ?? null,
    shouldTrackPregnancy: state.shouldTrackPregnancy,
  }
}
