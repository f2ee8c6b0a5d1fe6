/** The signed-in user's data for everything below: opened when somebody signs in, closed when they leave. */
import { createContext, type ReactNode, useContext, useEffect, useRef, useState } from 'react'
import { firebase } from '~/client/firebase'
import { RootModelContext } from '~/component/model'
import { sqlite } from '~/model/sqlite/Sqlite'
import { platform } from '~/platform'
import { useAuth } from '~/session/auth'
import { mayErase } from './mayErase'
import { CLOSED, RootModelLifecycle, type RootModelServices, type RootModelState } from './RootModelLifecycle'

const RootModelStateContext = createContext<RootModelState>(CLOSED)
export const useRootModelState = (): RootModelState => useContext(RootModelStateContext)

export function RootModelProvider({ children }: { children?: ReactNode }) {
  const { userKey } = useAuth()
  const [services] = useState(defaultRootModelServices)
  const state = useRootModelLifecycle(userKey, services)
  // without their data the user would look at the splash screen for ever; the page for errors offers to start afresh
  if (state.status === 'closed' && state.error) throw state.error
  return (
    <RootModelStateContext value={state}>
      <RootModelContext value={state.status === 'open' ? state.rootModel : null}>{children}</RootModelContext>
    </RootModelStateContext>
  )
}

export const defaultRootModelServices = (): RootModelServices => {
  const { auth, database, messaging } = firebase
  return { auth, database, messaging, sqlite, mayErase }
}

export function useRootModelLifecycle(userKey: string | null, services: RootModelServices): RootModelState {
  const [state, setState] = useState(CLOSED)
  const lifecycle = useRef<RootModelLifecycle>(null)
  const first = useRef(services)

  useEffect(() => {
    const started = new RootModelLifecycle(first.current, setState)
    lifecycle.current = started
    // another tab can only open the database once this one has let go of it
    const off = platform.host.onClose(() => started.end())
    return () => {
      off()
      void started.end()
    }
  }, [])
  useEffect(() => {
    if (lifecycle.current) lifecycle.current.services = services
  }, [services])
  useEffect(() => {
    void lifecycle.current?.setUserKey(userKey)
  }, [userKey])
  return state
}
