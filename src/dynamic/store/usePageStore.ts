import { use, useSyncExternalStore } from 'react'
import { PageStore } from './PageStore'
import { type PageSession, PageSessionContext } from './PageStoreProvider'

/** The store; draws its caller again whenever that changes. */
export function usePageStore(): PageStore {
  const store = useOptionalPageStore()
  if (!store) throw new Error('usePageStore must be used within a <PageStoreProvider>')
  useSyncExternalStore(store.subscribe, store.content)
  return store
}

/** For those who only act on the store. */
export function useOptionalPageStore(): PageStore | null {
  const session = use(PageSessionContext)
  return session && storeOf(session)
}

export function storeOf(session: PageSession): PageStore {
  session.store ??= new PageStore(session.rootModel)
  return session.store
}
