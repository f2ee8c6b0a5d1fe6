import { differenceInDays } from '~/util/date'
import { sortBy } from '~/util/list'

export type Segment = 'upcoming' | 'past'

/** An appointment stays upcoming until its day is over: its questions are needed while it goes on. */
export const segmentOf = (beginDt: Date, nowDt: Date): Segment =>
  differenceInDays(beginDt, nowDt) < 0 ? 'past' : 'upcoming'

/** The nearest to today first. */
export function inSegment<T extends { beginDt: Date }>(appointmentz: readonly T[], segment: Segment, nowDt: Date): T[] {
  const direction = segment === 'past' ? -1 : 1
  const own = appointmentz.filter(({ beginDt }) => segmentOf(beginDt, nowDt) === segment)
  return sortBy(own, ({ beginDt }) => direction * beginDt.getTime())
}
