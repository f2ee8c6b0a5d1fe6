import { addDuration, duration, HOUR, isEqualDt } from '~/util/date'
import type { EditorForm } from './types'

type Begin = Pick<EditorForm, 'beginDt' | 'supposedBeginDt'>

export const isBeginSupposed = ({ beginDt, supposedBeginDt }: Begin): boolean =>
  Boolean(beginDt && isEqualDt(beginDt, supposedBeginDt))

/** Whoever comes back to a form after that long isn't going on with it: the phone lay on the night table. */
export const isLongAgo = (dt: Date, nowDt: Date): boolean => duration(dt, nowDt) > HOUR

/**
 * When that began of which only the length is typed: it has just ended, also at the next key. A begin that somebody has set, a
 * timer has taken, or an entry was stored with, stays.
 */
export function beginOfTyped(
  form: Begin,
  { before = 0, length }: { before?: number | null | undefined; length: number },
  nowDt: Date,
): Begin {
  const { beginDt } = form
  if (beginDt && !isBeginSupposed(form)) return { beginDt }
  const endedDt = beginDt && addDuration(beginDt, before ?? 0)
  // typed at night, corrected in the morning: it ended at night
  const begin = addDuration(endedDt && isLongAgo(endedDt, nowDt) ? endedDt : nowDt, -length)
  return { beginDt: begin, supposedBeginDt: begin }
}
