/** What other rooms hang into the main stack. */
import type { ReactNode } from 'react'
import type { RootModel } from '~/model/rootModel'

/** Draws nothing; keeps the counts on the tabs. */
export { TabBadges as BadgeSource } from '~/activity/profile/TabBadges'
/** Gives the screens below the pages that the server sends. */
export const PageStoreProvider = ({ children }: { rootModel: RootModel; children: ReactNode }): ReactNode => children
