import { useEffect, useRef } from 'react'
import { setShared, shared } from '~/client/openStamps'
import { tagEvent } from '~/client/tag'
import { now } from '~/util/clock'
import { clearForeground, setForeground } from './foreground'

/** Once the screen is filled: reports how long that took since the app was opened, and lets other work begin. */
export function useLoadReport(isFilled: boolean): void {
  const token = useRef<object>(null)
  useEffect(() => {
    token.current = setForeground()
    // a screen that goes before it was filled must not hold the others up for ever
    return () => release(token)
  }, [])
  // at every drawing: a stamp may be set while nothing else changes
  useEffect(() => {
    if (!isFilled) return
    release(token)
    for (const [stamp, load] of stamps) {
      const openedAt = shared[stamp]
      if (!openedAt) continue
      setShared({ [stamp]: undefined })
      tagEvent('data_load', { load, ms: now().getTime() - openedAt })
    }
  })
}

const stamps = [
  ['openWarmDts', 'load_warm'],
  ['openColdDts', 'load_cold'],
] as const

function release(token: { current: object | null }): void {
  if (token.current) clearForeground(token.current)
  token.current = null
}
