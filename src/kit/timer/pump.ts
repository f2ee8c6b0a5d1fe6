import type { StopwatchChange } from '~/component'
import { TrackType } from '~/track'
import { beginOfMinute, duration } from '~/util/date'
import { beginOfTyped, type EditorForm, isBeginSupposed } from '../editor'

/** Pumping has one stopwatch, kept in the fields of the left side. */
export interface PumpForm extends Readonly<Pick<EditorForm, 'beginDt' | 'stopped' | 'supposedBeginDt'>> {
  /** Of a stored entry. */
  readonly key?: string | null
  /** There while the stopwatch runs. */
  readonly breastLeftBeginDt?: Date | null
  /** In milliseconds, without the current run. */
  readonly breastLeftDuration?: number | null
}

export const pumpType = TrackType.byKey.PUMP

export const runPump = (
  form: PumpForm,
  { beginDt, duration: length, isStop }: StopwatchChange,
  nowDt: Date,
): PumpForm => ({
  ...(beginDt
    ? { beginDt: form.beginDt ?? nowDt, supposedBeginDt: undefined }
    : beginOfTyped(form, { before: form.breastLeftDuration, length }, nowDt)),
  breastLeftBeginDt: beginDt,
  breastLeftDuration: length,
  ...(isStop && { stopped: length }),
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
export function elapsedSinceBegin(form: PumpForm, nowDt: Date): number | undefined {
  const { beginDt, key } = form
  const elapsed = beginDt && !key && !isBeginSupposed(form) ? duration(beginDt, beginOfMinute(nowDt)) : 0
  return elapsed > 0 && elapsed <= pumpType.maxDuration ? elapsed : undefined
}
