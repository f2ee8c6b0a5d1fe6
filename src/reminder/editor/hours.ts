/** A reminder stores its night; its editor shows the day between two nights. */
import { nightBeginEnd as standardNight } from '~/client/constants'
import type { ListedChild } from '~/model/childType'
import { type BeginEnd, getDt0, setTimePartial, type TimePartial } from '~/util/date'
import type { Maybe } from '~/util/maybe'

export type Hours = BeginEnd<TimePartial>

/** The form's own night, else that of its baby, else 19:00 to 07:00. The night that the device has set doesn't count. */
export function getNightBeginEnd(
  form: { childKey?: string; nightBeginEnd?: Hours },
  childz: Maybe<readonly Pick<ListedChild, 'key' | 'nightBeginEnd'>[]>,
): Hours {
  if (form.nightBeginEnd) return form.nightBeginEnd
  const own = childz?.find(({ key }) => key === form.childKey)?.nightBeginEnd
  return { begin: own?.begin ?? standardNight.begin, end: own?.end ?? standardNight.end }
}

export const invertBeginEnd = ({ begin, end }: Hours): Hours => ({ begin: end, end: begin })

/** That time on a day without a clock change. */
export const toDt = (time: TimePartial): Date => setTimePartial(getDt0(), time)
