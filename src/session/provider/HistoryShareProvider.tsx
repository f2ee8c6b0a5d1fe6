import { createContext, type ReactNode, useCallback, useContext, useMemo, useState } from 'react'

type Share = () => unknown
interface HistoryShare {
  /** Shares what the history screen shows; null while there is none. */
  readonly share: Share | null
  readonly setShare: (share: Share | null) => void
}

/** Lets the history screen lend its share action to the header above it. */
export const HistoryShareContext = createContext<HistoryShare | null>(null)

export function useHistoryShare(): HistoryShare {
  const value = useContext(HistoryShareContext)
  if (!value) throw new Error('HistoryShareProvider missing')
  return value
}

export function HistoryShareProvider({ children }: { children?: ReactNode }) {
  const [share, setState] = useState<Share | null>(null)
  // a bare function would be called as an updater, and share at once
  const setShare = useCallback((next: Share | null) => setState(() => next), [])
  const value = useMemo(() => ({ share, setShare }), [share, setShare])
  return <HistoryShareContext value={value}>{children}</HistoryShareContext>
}
