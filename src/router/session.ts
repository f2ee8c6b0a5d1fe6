import type { Theme } from '@react-navigation/native'
import { useCallback } from 'react'
import type { ChildTypeKey } from '~/commons/types'
import { useAuth } from '~/onboard/auth'
import { useOnboardingTarget } from '~/onboard/postAuth'
import { useAppTheme } from '~/onboard/provider'
import { useChildz, useLocalConfig, useRootModel, useRootModelState } from '~/onboard/rootModel'
import type { Profile, Profilez } from './activeProfile'
import { useVersionBlock, type VersionBlock } from './versionBlock'

/** Who is here and how far they are: all that decides which screens are shown. */
export interface Session {
  /** False until the first report of the sign-in. */
  isAuthKnown: boolean
  userKey: string | null
  /** The user's data are being opened or closed. */
  isTransitioning: boolean
  profiles: Profilez
  /** The kind of profile whose tabs were shown last. */
  localKind: ChildTypeKey | null | undefined
  selectedKey: string | null | undefined
  selectProfile: (profile: Profile) => void
  isOnboardingLoading: boolean
  isOnboarded: boolean
  /** The home screen would still come up empty; only at a start. */
  isReadingHome?: boolean
  theme: Theme
  versionBlock: VersionBlock | undefined
}

export function useSession(): Session {
  const { authState, userKey } = useAuth()
  const rootModel = useRootModel()
  const { childz, isLoading } = useChildz()
  const { isComplete, isLoading: isOnboardingLoading } = useOnboardingTarget()
  const selectProfile = useCallback(
    ({ key, childTypeKey }: Profile) => {
      const user = rootModel?.user()
      void user?.childKeyByScreenManager().setChildKey(key)
      void user?.localConfig().setItemz({ childTypeKey })
    },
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
    isOnboarded: isComplete,
    theme: useAppTheme().theme,
    versionBlock: useVersionBlock().versionBlock,
  }
}
