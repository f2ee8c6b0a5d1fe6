import { type ComponentType, createContext, useContext } from 'react'
import type { RootModel } from '~/model/rootModel/RootModel'
import { assignStatic } from '~/platform/ui'

/** The signed-in user's data for everything drawn below; null while none are open. */
export const RootModelContext = createContext<RootModel | null>(null)

export const useRootModel = (): RootModel | null => useContext(RootModelContext)

/** Passes the open root model, or null, as `rootModel`. */
export function withRootModel<P extends object>(Component: ComponentType<P>): ComponentType<Omit<P, 'rootModel'>> {
  function WithRootModel(props: Omit<P, 'rootModel'>) {
    return <Component {...(props as P)} rootModel={useRootModel()} />
  }
  return assignStatic(WithRootModel, Component)
}
