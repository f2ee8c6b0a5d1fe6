/*
 * Draws one card for each timer in the panel's shared state, with its text worked out anew from
 * the current time at each render.
 */
import { duration } from '~/util/format'
import { RecordLine, Section, useNow, usePanel } from './parts'
import type { Fields } from './records'

/** Timers as the lock screen shows them. */
export function Activities() {
  const { activities } = usePanel().state
  const now = useNow()
  return (
    <Section title="Lock screen" empty={activities.length === 0 && 'No timer is running.'}>
      {activities.map(({ trackKey, patch }) => (
        <div key={trackKey} className="card">
          <RecordLine
            trackTypeKey={[patch.type, patch.feedType].filter(Boolean).join('.')}
            text={progressText(patch, now)}
          />
        </div>
      ))}
    </Section>
  )
}

function progressText(patch: Fields, now: number): string {
  const { type, beginDt, endDt, breastLeftBeginDt, breastRightBeginDt } = patch
  const since = (begin: unknown) => (typeof begin === 'number' ? Math.max(0, now - begin) : 0)
  // Sleep runs until it has an end; the other types run while either side has a begin time.
  const isRunning = type === 'SLEEP' ? !endDt : breastLeftBeginDt || breastRightBeginDt
  // A side's total is what was stored plus the stretch now running, which is 0 without a begin.
  const left = duration(Number(patch.breastLeftDuration ?? 0) + since(breastLeftBeginDt))
  const right = duration(Number(patch.breastRightDuration ?? 0) + since(breastRightBeginDt))
  // Begun 60 minutes ago and ended 20 minutes ago gives 40; without an end, nothing is taken off.
  const slept = duration(since(beginDt) - since(endDt))
  const time = type === 'SLEEP' ? slept : type === 'PUMP' ? left : `Left ${left} · Right ${right}`
  return `${isRunning ? 'Running' : 'Stopped'} · ${time}`
}
