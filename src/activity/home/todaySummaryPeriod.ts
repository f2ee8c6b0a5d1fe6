import type { Track } from '~/commons/types'
import { TrackType } from '~/track/TrackType'
import { addDays, addDuration, DAY, MINUTE } from '~/util/date'

interface Period {
  key: 'TODAY' | '24HOUR'
  label: string
  /** Given the start of today. The end doesn't belong to the period. */
  getDateNextDate(date: Date, nowDt: Date): { dDate: Date; dNextDate: Date }
}

const all: readonly [Period, Period] = [
  { key: 'TODAY', label: 'Today', getDateNextDate: (date) => ({ dDate: date, dNextDate: addDays(date, 1) }) },
  {
    key: '24HOUR',
    label: 'Last 24 Hours',
    // up to the next minute: what began in this one belongs to it
    getDateNextDate: (_, nowDt) => ({ dDate: addDuration(nowDt, MINUTE - DAY), dNextDate: addDuration(nowDt, MINUTE) }),
  },
]

/** What has ended is summed on the days that it covers, as in the trends: a pumping over midnight counts on one day only. */
export function isInPeriod(track: Track, dDate: Date, dNextDate: Date): boolean {
  const type = TrackType.byKey[track.trackTypeKey]
  return type.inDt(track, dDate, dNextDate) && (type.isTimer(track) || type.getDtz(track).endDt >= dDate)
}

export const TodaySummaryPeriod = {
  all,
  of: (key: unknown): Period => all.find((period) => period.key === key) ?? all[0],
}
