/** What other rooms hang into the main stack. In a context, so that tests can open the stack without them. */
import { type ComponentType, createContext, lazy, type ReactNode } from 'react'
import type { RootModel } from '~/model/rootModel/RootModel'

interface Parts {
  /** Draws nothing; keeps the counts on the tabs. */
  BadgeSource: ComponentType
  /** Gives the screens below the pages that the server sends. */
  PageStoreProvider: ComponentType<{ rootModel: RootModel; children: ReactNode }>
  /** Puts the cards that the server sends among those of the home screen. */
  ActivityCardList: ComponentType<{ children: ReactNode }>
}
// when the network fails during a first start, the dots are missing, and not the app
const TabBadges = lazy(() =>
  import('~/kit/profile/TabBadges').then(
    (m) => ({ default: m.TabBadges }),
    () => ({ default: () => null }),
  ),
)

const AsTheyAre = ({ children }: { children: ReactNode }) => children

/** Without the content pages, which are a feature's: the app hands them in. */
export const plainParts: Parts = { ActivityCardList: AsTheyAre, BadgeSource: TabBadges, PageStoreProvider: AsTheyAre }

export const PartsContext = createContext(plainParts)
