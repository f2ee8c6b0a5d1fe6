import { useEffect, useState, useSyncExternalStore } from 'react'
import { duration } from '~/util/format'
import type { Outside, ShownActivity } from '../../shared/outside'
import { Section } from './parts'

const NAMES: Record<string, string> = {
  BREAST: 'Breastfeeding',
  COMBO: 'Breast and bottle',
  SLEEP: 'Sleep',
  PUMP: 'Pumping',
}

/** Running timers as the lock screen shows them. */
export function Activities({ outside }: { outside: Outside }) {
  const { activities } = useSyncExternalStore(outside.state.subscribe, outside.state.get)
  const now = useNow(activities.length > 0)
  return (
    <Section title="Lock screen" empty={activities.length === 0 && 'No timer is running.'}>
      {activities.map((activity) => (
        <div key={activity.trackKey} className="row activity">
          <b>{NAMES[String(activity.patch.feedType ?? activity.patch.type)] ?? 'Timer'}</b>
          <small>{progressText(activity.patch, now)}</small>
        </div>
      ))}
    </Section>
  )
}

function progressText(patch: ShownActivity['patch'], now: number): string {
  const { type, beginDt, endDt, breastLeftBeginDt, breastRightBeginDt } = patch
  const since = (begin: unknown) => (typeof begin === 'number' ? Math.max(0, now - begin) : 0)
  if (type === 'SLEEP') return duration(typeof endDt === 'number' ? endDt - Number(beginDt) : since(beginDt))
  const left = Number(patch.breastLeftDuration ?? 0) + since(breastLeftBeginDt)
  const right = Number(patch.breastRightDuration ?? 0) + since(breastRightBeginDt)
  const paused = breastLeftBeginDt || breastRightBeginDt ? '' : ' · paused'
  return type === 'PUMP' ? duration(left) + paused : `Left ${duration(left)} · Right ${duration(right)}${paused}`
}

function useNow(running: boolean): number {
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    if (!running) return
    setNow(Date.now())
    const timer = setInterval(() => setNow(Date.now()), 10_000)
    return () => clearInterval(timer)
  }, [running])
  return now
}
