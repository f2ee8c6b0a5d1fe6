import type { StopwatchChange } from '~/component'
import { TrackType } from '~/track'
import { beginOfMinute, duration } from '~/util/date'

/** Pumping has one stopwatch, kept in the fields of the left side. */
export interface PumpForm {
  /** Of a stored entry. */
  readonly key?: string | null
  readonly beginDt?: Date | null
  /** There while the stopwatch runs. */
  readonly breastLeftBeginDt?: Date | null
  /** In milliseconds, without the current run. */
  readonly breastLeftDuration?: number | null
}

export const pumpType = TrackType.byKey.PUMP

export const runPump = (
  form: PumpForm,
  { beginDt, duration: breastLeftDuration }: StopwatchChange,
  nowDt: Date,
): PumpForm => ({
  beginDt: form.beginDt ?? nowDt,
  breastLeftBeginDt: beginDt,
  breastLeftDuration,
})

export const pumpDuration = ({ beginDt, breastLeftBeginDt, breastLeftDuration }: PumpForm, nowDt?: Date): number =>
  pumpType.totalDuration(
    {
      trackTypeKey: 'PUMP',
      ...(beginDt && { beginDt }),
      ...(breastLeftBeginDt && { breastLeftBeginDt }),
      ...(breastLeftDuration && { breastLeftDuration }),
    },
    nowDt,
  )

/**
 * The time since the begin, for who forgot the stopwatch; nothing when the begin lies too far back, or ahead. A stored entry
 * that has no time keeps none: it would get one by being looked at.
 */
export function elapsedSinceBegin({ beginDt, key }: PumpForm, nowDt: Date): number | undefined {
  const elapsed = beginDt && !key ? duration(beginDt, beginOfMinute(nowDt)) : 0
  return elapsed > 0 && elapsed <= pumpType.maxDuration ? elapsed : undefined
}
