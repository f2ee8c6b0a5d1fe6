import { now, timeZone } from '~/util/clock'
import { beginOfDay, beginOfSecond } from '~/util/date'
import type { EditorForm } from './types'

/** A new entry of this moment, with the fields of its kind. */
export const blankForm = (fields?: EditorForm): EditorForm => ({
  beginDt: beginOfSecond(now()),
  note: null,
  photo: null,
  tz: timeZone(),
  ...fields,
})

/** The same for a kind that is dated by the day. */
export const blankDayForm = (fields?: EditorForm): EditorForm => blankForm({ beginDt: beginOfDay(now()), ...fields })
