import { useCallback, useEffect, useRef, useState } from 'react'
import {
  isPersistableState,
  loadPersistedNavState,
  type NavState,
  sanitizeStateForPersist,
} from '~/navigation/persistNavState'

/**
 * What a new container starts with: the entry that was being edited, be it when the app ended or when another page took the container's place. An entry
 * that was finished since doesn't come back.
 */
export function useRestoredState(userKey: string | null) {
  const [readFor, setReadFor] = useState<string | null>(null)
  const state = useRef<NavState>(undefined)
  useEffect(() => {
    state.current = undefined
    if (!userKey) return setReadFor(null)
    let isNewer = false
    void loadPersistedNavState(userKey).then((stored) => {
      if (isNewer) return
      state.current = stored
      setReadFor(userKey)
    })
    return () => {
      isNewer = true
    }
  }, [userKey])
  const remember = useCallback((next: NavState) => {
    state.current = isPersistableState(next) ? sanitizeStateForPersist(next) : undefined
  }, [])
  return { isReading: userKey !== null && readFor !== userKey, state, remember }
}
