/*
 * Keeps one badge per key in React state and hands out `set`, `get` and the whole collection
 * through context. The sum of the counts goes to `onTotalChange` after a render in which it
 * changed.
 */
import { createContext, type ReactNode, useCallback, useContext, useEffect, useMemo, useRef, useState } from 'react'
import { type Dict, dict, isEqual } from '~/util/value'

interface Badge {
  readonly count: number
  readonly payload?: unknown
}
interface Badges {
  readonly set: (key: string, count?: unknown, payload?: unknown) => void
  readonly get: (key: string) => number
  readonly all: Readonly<Dict<Badge>>
}
const BadgeContext = createContext<Badges | null>(null)

export function useBadgeContext(): Badges {
  const value = useContext(BadgeContext)
  if (!value) throw new Error('useBadgeContext must be used within <BadgeProvider>')
  return value
}

/** What waits behind each tab, by the tab's route. */
export function BadgeProvider({
  children,
  onTotalChange,
}: {
  children?: ReactNode
  onTotalChange?: (total: number) => void
}) {
  const [all, setAll] = useState<Dict<Badge>>(dict)
  // Keeps its identity across renders, so effects that depend on `set` don't run again when a
  // badge changes. Left out, `count` is 0: the entry stays, but adds nothing.
  const set = useCallback((key: string, count: unknown = 0, payload?: unknown) => {
    const badge = { count: toCount(count), payload }
    // the publisher repeats itself at every redraw
    setAll((old) => (isEqual(old[key], badge) ? old : dict([...Object.entries(old), [key, badge]])))
  }, [])
  const value = useMemo(() => ({ set, get: (key: string) => all[key]?.count ?? 0, all }), [set, all])

  const total = Object.values(all).reduce((sum, { count }) => sum + count, 0)
  // Starts at 0, so an initial total of 0 is not reported.
  const told = useRef(0)
  useEffect(() => {
    // A new `onTotalChange` also reruns this effect; the comparison keeps it from hearing an
    // unchanged total again.
    if (total !== told.current) onTotalChange?.(total)
    told.current = total
  }, [total, onTotalChange])
  return <BadgeContext value={value}>{children}</BadgeContext>
}

/** Anything but a number counts as none. */
export const toCount = (value: unknown): number => Math.max(0, Number(value) || 0)
