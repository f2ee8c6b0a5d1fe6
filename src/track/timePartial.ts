/** Times of day as they are stored: "07:05", and a span "19:00,07:00". */

import { util } from '~/commons/codec'
import type { BeginEnd, TimePartial } from '~/util/date'
import type { Maybe } from '~/util/maybe'
import { twoDigits } from '~/util/text'
import { clamp } from '~/util/value'

const pieces = (stored: unknown, separator: string): [string, string] | undefined => {
  const parts = util.string.fromDbObj(stored)?.split(separator)
  return parts?.length === 2 ? (parts as [string, string]) : undefined
}

export const timePartial = {
  fromDbObj(stored: unknown): Required<TimePartial> | undefined {
    const [hours = Number.NaN, minutes = Number.NaN] =
      pieces(stored, ':')?.map((text) => Number.parseInt(text, 10)) ?? []
    return Number.isNaN(hours) || Number.isNaN(minutes) ? undefined : { hours, minutes }
  },
  toDbObj(time: Maybe<TimePartial>): string | null {
    const digits = (value: number | undefined, max: number) => twoDigits(clamp(Math.round(Number(value) || 0), 0, max))
    return time ? `${digits(time.hours, 23)}:${digits(time.minutes, 59)}` : null
  },
}

export const beginEnd = {
  fromDbObj(stored: unknown): BeginEnd<TimePartial | undefined> | undefined {
    const parts = pieces(stored, ',')
    return parts && { begin: timePartial.fromDbObj(parts[0]), end: timePartial.fromDbObj(parts[1]) }
  },
  toDbObj(span: Maybe<BeginEnd<Maybe<TimePartial>>>): string | null {
    const [begin, end] = [timePartial.toDbObj(span?.begin), timePartial.toDbObj(span?.end)]
    return begin && end && `${begin},${end}`
  },
}
