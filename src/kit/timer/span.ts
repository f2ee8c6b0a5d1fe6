/** Which ends of a sleep move when one of them is picked: the user's latest choices stay as they are. */
import { addDuration, beginOfMinute, duration, isEqualDt } from '~/util/date'

export type SpanKey = 'beginDt' | 'endDt' | 'duration'
export interface Touched {
  /** All three, the latest first. */
  readonly lastKeyz: readonly SpanKey[]
  /** Those that the user has touched, the latest first. */
  readonly activeKeyz: readonly SpanKey[]
  readonly lastKey?: SpanKey
}
export const untouched: Touched = { lastKeyz: ['beginDt', 'endDt', 'duration'], activeKeyz: [] }

export function touch({ activeKeyz, lastKeyz }: Touched, key: SpanKey): Touched {
  const toFront = (keyz: readonly SpanKey[]) => [key, ...keyz.filter((other) => other !== key)]
  return { activeKeyz: toFront(activeKeyz), lastKeyz: toFront(lastKeyz), lastKey: key }
}

export interface SpanFields {
  readonly beginDt?: Date | null
  readonly endDt?: Date | null
}

/** What changes with a picked begin. */
export function pickBegin({ beginDt, endDt }: SpanFields, picked: Date, { activeKeyz, lastKeyz }: Touched): SpanFields {
  const begin = beginOfMinute(picked)
  // of a running sleep only the begin moves; an empty one becomes a stopped one without length
  if (!endDt) return beginDt ? { beginDt: begin } : { beginDt: begin, endDt: begin }
  const length = lengthOf({ beginDt, endDt })
  const keepLength = lastBefore('beginDt', lastKeyz) === 'duration' || (length === 0 && !activeKeyz.includes('endDt'))
  return keepLength ? { beginDt: begin, endDt: addDuration(begin, length) } : { beginDt: begin }
}

/** What changes with a picked end. */
export function pickEnd({ beginDt, endDt }: SpanFields, picked: Date, { lastKeyz }: Touched): SpanFields {
  const end = beginOfMinute(picked)
  const keepLength = (!beginDt && !endDt) || lastBefore('endDt', lastKeyz) === 'duration'
  // a timer begins within a minute: its first one would end before that
  if (!keepLength && beginDt && isEqualDt(end, beginOfMinute(beginDt))) return { endDt: beginDt }
  return keepLength ? { beginDt: addDuration(end, -lengthOf({ beginDt, endDt })), endDt: end } : { endDt: end }
}

const lastBefore = (key: SpanKey, lastKeyz: readonly SpanKey[]) => lastKeyz.find((other) => other !== key)

/** As the clock times show it. */
const lengthOf = ({ beginDt, endDt }: SpanFields) =>
  beginDt && endDt ? duration(beginDt, endDt, { minutes: true }) : 0
