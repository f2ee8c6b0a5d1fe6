import { createContext, type ReactNode, useMemo } from 'react'
import type { RootModel } from '~/model/rootModel/RootModel'
import type { PageStore, TokenSource } from './PageStore'

/** Whoever first needs the store makes it (`storeOf`): its code is no part of the first download. */
export interface PageSession {
  readonly rootModel: TokenSource
  store?: PageStore
}

export const PageSessionContext = createContext<PageSession | null>(null)

/** Gives the screens below one page store, which ends with the user's session. */
export function PageStoreProvider({ children, rootModel }: { children: ReactNode; rootModel: RootModel }) {
  const session = useMemo(() => ({ rootModel }), [rootModel])
  return <PageSessionContext value={session}>{children}</PageSessionContext>
}
