import { useEffect, useState } from 'react'

/** True once the person has seen what was drawn while `isReady`: what isn't needed for that may begin. */
export function usePainted(isReady = true): boolean {
  const [isPainted, setPainted] = useState(false)
  useEffect(() => {
    if (!isReady) return
    let timer: ReturnType<typeof setTimeout> | undefined
    // a frame's callback runs before it is painted
    const frame = requestAnimationFrame(() => {
      timer = setTimeout(() => setPainted(true))
    })
    return () => {
      cancelAnimationFrame(frame)
      clearTimeout(timer)
    }
  }, [isReady])
  return isPainted
}
