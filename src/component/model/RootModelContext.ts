import { createContext } from 'react'
import type { RootModel } from '~/model/rootModel'

/** The open model of the signed-in user; null while none is open. */
export const RootModelContext = createContext<RootModel | null>(null)
