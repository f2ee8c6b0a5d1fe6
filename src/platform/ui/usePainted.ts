import { useEffect, useState } from 'react'
import { afterPaint } from './interactions'

/** True once the person has seen what was drawn while `isReady`: what isn't needed for that may begin. */
export function usePainted(isReady = true): boolean {
  const [isPainted, setPainted] = useState(false)
  useEffect(() => {
    if (isReady) return afterPaint(() => setPainted(true))
  }, [isReady])
  return isPainted
}
