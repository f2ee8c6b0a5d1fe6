import { useCallback } from 'react'
import { useChildz, useLocalConfig, useRootModel } from '~/component/model'
import { useOnboardingTarget } from '~/onboard/postAuth'
import type { LinkedProfile } from '~/router/activeProfile'
import type { Session } from '~/router/session'
import { useVersionBlock } from '~/router/versionBlock'
import { useAuth } from '~/session/auth'
import { useAppTheme } from '~/session/provider'
import { useRootModelState } from '~/session/rootModel'

/** Gathers what the router decides by from the rooms that know it. */
export function useSession(): Session {
  const { authState, userKey } = useAuth()
  const rootModel = useRootModel()
  const { childz, isLoading } = useChildz()
  const { error, retry, isComplete, isLoading: isOnboardingLoading } = useOnboardingTarget()
  const selectProfile = useCallback(
    (profile: LinkedProfile) => void rootModel?.user().selectChild(profile),
    [rootModel],
  )
  return {
    isAuthKnown: authState !== null,
    userKey,
    isTransitioning: useRootModelState().status === 'transitioning',
    profiles: { childz, isLoading },
    localKind: useLocalConfig().localConfig?.childTypeKey,
    selectedKey: rootModel?.user().childKeyByScreenManager().getChildKeyModel().getInMemoryChildKey(),
    selectProfile,
    isOnboardingLoading,
    failure: error ? { error, retry } : undefined,
    isOnboarded: isComplete,
    theme: useAppTheme().theme,
    versionBlock: useVersionBlock().versionBlock,
  }
}
