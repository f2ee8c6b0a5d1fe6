import { useEffect, useState } from 'react'
import { now } from '~/util/clock'
import { MINUTE } from '~/util/date'

/** The current time, again at each tick of `stepMillis` on the clock; it stands still while the app is hidden. */
export function useNow(stepMillis = MINUTE): Date {
  const [nowDt, setNowDt] = useState(now)
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined
    const wait = () => {
      clearTimeout(timer)
      if (document.hidden) return
      timer = setTimeout(tick, stepMillis - (now().getTime() % stepMillis) + 5)
    }
    const tick = () => {
      setNowDt(now())
      wait()
    }
    wait()
    document.addEventListener('visibilitychange', tick)
    return () => {
      clearTimeout(timer)
      document.removeEventListener('visibilitychange', tick)
    }
  }, [stepMillis])
  return nowDt
}
