/** What other rooms hang into the main stack. A context, so that the stack can be tried without their data. */
import { type ComponentType, createContext, lazy, type ReactNode } from 'react'
import type { RootModel } from '~/model/rootModel'

interface Parts {
  /** Draws nothing; keeps the counts on the tabs. */
  BadgeSource: ComponentType
  /** Gives the screens below the pages that the server sends. */
  PageStoreProvider: ComponentType<{ rootModel: RootModel; children: ReactNode }>
}
const TabBadges = lazy(() => import('~/activity/profile/TabBadges').then((m) => ({ default: m.TabBadges })))

export const PartsContext = createContext<Parts>({ BadgeSource: TabBadges, PageStoreProvider: ({ children }) => children })
