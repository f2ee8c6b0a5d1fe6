import type { DetailRecord } from '~/track/types'
import { isSameDay } from '~/util/date'
import { format } from '~/util/format'

/** "9:05am" */
export const toClockTime = (dt: Date): string => format(dt, 'h:mma').toLowerCase()

/** "Today", or "Tue, Mar 5" in any year. */
export const toDayLabel = (dt: Date, nowDt: Date): string => (isSameDay(dt, nowDt) ? 'Today' : format(dt, 'EEE, MMM d'))

export const toEntryCount = (count: number): string => (count === 1 ? '1 entry' : `${count} entries`)

/** What a row says below its title. Kinds that list details have their note among them. */
export const toLines = ({ detailItemz, note }: Pick<DetailRecord, 'detailItemz' | 'note'>): string =>
  detailItemz?.length
    ? detailItemz.map(({ body, label }) => (body ? `${label}: ${body}` : label)).join('\n')
    : (note ?? '')

export const toBullets = (...lines: string[]): string => lines.map((line) => `•  ${line}`).join('\n')
