import { useEffect } from 'react'
import { wakeLock } from '~/native/wakeLock'

/** One editor may open over another, by a link: the screen stays on until the last has let go. */
let holders = 0

/** Keeps the screen on while `on` holds and the component is there. */
export function useWakeLock(on: boolean): void {
  useEffect(() => {
    if (!on) return
    if (++holders === 1) wakeLock.setWakeLock(true)
    return () => {
      if (--holders === 0) wakeLock.setWakeLock(false)
    }
  }, [on])
}
