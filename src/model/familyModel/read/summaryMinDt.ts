import { nightBeginEnd as defaultNight } from '~/client/constants'
import { now } from '~/util/clock'
import { addDays, type BeginEnd, beginOfDay, setTimePartial, type TimePartial } from '~/util/date'
import type { Maybe } from '~/util/maybe'

type Night = Partial<BeginEnd<Maybe<TimePartial>>>

/** Where the summary of a profile begins, by its night or the app's own. */
export const summaryMinDt = (nowDt?: Maybe<Date>, night?: Maybe<Night>): Date =>
  trackSummaryMinDt(nowDt ?? now(), { begin: night?.begin ?? defaultNight.begin, end: night?.end ?? defaultNight.end })

/**
 * Where the window begins: at midnight once the night has begun, else at the last change between day and night but one. So
 * somebody up at three still sees the whole evening.
 */
export function trackSummaryMinDt(nowDt: Date, { begin, end }: BeginEnd<TimePartial>): Date {
  const [earlier, later] = [setTimePartial(nowDt, begin), setTimePartial(nowDt, end)].sort(
    (a, b) => Number(a) - Number(b),
  ) as [Date, Date]
  if (nowDt >= later) return beginOfDay(nowDt)
  return addDays(nowDt < earlier ? earlier : later, -1)
}
