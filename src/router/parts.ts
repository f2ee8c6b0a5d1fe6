/** What other rooms hang into the main stack. A context, so that the stack can be tried without their data. */
import { type ComponentType, createContext, type ReactNode } from 'react'
import { TabBadges } from '~/activity/profile/TabBadges'
import type { RootModel } from '~/model/rootModel'

interface Parts {
  /** Draws nothing; keeps the counts on the tabs. */
  BadgeSource: ComponentType
  /** Gives the screens below the pages that the server sends. */
  PageStoreProvider: ComponentType<{ rootModel: RootModel; children: ReactNode }>
}
export const PartsContext = createContext<Parts>({ BadgeSource: TabBadges, PageStoreProvider: ({ children }) => children })
