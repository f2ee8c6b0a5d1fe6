import type { Theme } from '@react-navigation/native'
import type { ChildTypeKey } from '~/commons/types'
import type { Read } from '~/component/model'
import type { LinkedProfile, Profilez } from './activeProfile'
import type { VersionBlock } from './versionBlock'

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
  selectProfile: (profile: LinkedProfile) => void
  isOnboardingLoading: boolean
  /** What the app can't start without could not be read. */
  failure?: Pick<Read, 'error' | 'retry'>
  isOnboarded: boolean
  /** The home screen would still come up empty; only at a start. */
  isReadingHome?: boolean
  theme: Theme
  versionBlock: VersionBlock | undefined
}
