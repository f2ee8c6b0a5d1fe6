import { createContext, useContext } from 'react'
import type { RootModel } from '~/model/rootModel/RootModel'

/** The signed-in user's data for everything drawn below; null while none are open. */
export const RootModelContext = createContext<RootModel | null>(null)

export const useRootModel = (): RootModel | null => useContext(RootModelContext)
