import type { Span } from './night'

/** The time between spans, oldest first. Those that overlap or touch have none between them. */
export function toGapz(spanz: readonly Span[]): Span[] {
  const gapz: Span[] = []
  let runEndDt: Date | undefined
  for (const { beginDt, endDt } of spanz) {
    if (runEndDt && beginDt > runEndDt) gapz.push({ beginDt: runEndDt, endDt: beginDt })
    if (!runEndDt || beginDt > runEndDt || endDt > runEndDt) runEndDt = endDt
  }
  return gapz
}
