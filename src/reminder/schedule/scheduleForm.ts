/** The plan of a day while it is edited: naps or other times, by the clock or by wake windows. */
import { setTimePartialAfter } from '~/commons/reminder/dayWindow'
import type { Reminder } from '~/commons/reminder/types'
import { addDuration, DAY, duration, HOUR, MINUTE, type TimePartial, toTimePartial } from '~/util/date'
import type { FormErrorMap } from '~/util/formError'
import { range } from '~/util/list'
import { clamp, isEmpty } from '~/util/value'
import { type Hours, toDt } from '../editor/hours'

export type HoursMinutes = readonly [hours: number, minutes: number]
/** By position; nothing where the user hasn't entered anything. */
type Entered<T> = readonly (T | undefined)[]

export interface ScheduleForm extends Omit<Reminder, 'scheduleTimePartialz' | 'sleepGapDurationz'> {
  /** Naps, or times, a day. */
  sleepCount?: number
  scheduleTimePartialz: Entered<TimePartial>
  /** Evenly spread when the count was chosen. */
  fallbackScheduleTimePartialz: readonly TimePartial[]
  /** From waking up to the first nap, then after each nap. */
  sleepGapDurationz: Entered<HoursMinutes>
  /** All that was entered since the editor opened, so that it outlasts a lower count. */
  defaultScheduleTimePartialz: Entered<TimePartial>
  defaultSleepGapDurationz: Entered<HoursMinutes>
}

export const emptySchedule: ScheduleForm = {
  defaultScheduleTimePartialz: [],
  defaultSleepGapDurationz: [],
  fallbackScheduleTimePartialz: [],
  scheduleTimePartialz: [],
  sleepGapDurationz: [],
}

export const toScheduleForm = (stored: Reminder, sleepCount: number, night: Hours): ScheduleForm => ({
  ...stored,
  ...emptySchedule,
  fallbackScheduleTimePartialz: toFallbackScheduleTimePartialz(night, sleepCount),
  scheduleTimePartialz: stored.scheduleTimePartialz ?? [],
  sleepCount,
  sleepGapDurationz: stored.sleepGapDurationz?.map(toHoursMinutes) ?? [],
})

export const withCount = (form: ScheduleForm, sleepCount: number, night: Hours): ScheduleForm => ({
  ...form,
  fallbackScheduleTimePartialz: toFallbackScheduleTimePartialz(night, sleepCount),
  scheduleTimePartialz: form.defaultScheduleTimePartialz,
  sleepCount,
  sleepGapDurationz: form.defaultSleepGapDurationz,
})

export const withTime = (form: ScheduleForm, index: number, time: TimePartial): ScheduleForm => ({
  ...form,
  defaultScheduleTimePartialz: put(form.defaultScheduleTimePartialz, index, time),
  scheduleTimePartialz: put(form.scheduleTimePartialz, index, time),
})

/** A wake window lasts a minute at least, and less than a day. 90 minutes are an hour and a half. */
export function withWakeWindow(form: ScheduleForm, index: number, [hours, minutes]: HoursMinutes): ScheduleForm {
  const window = toHoursMinutes(clamp(clamp(hours, 0, 23) * HOUR + minutes * MINUTE, MINUTE, DAY - MINUTE))
  return {
    ...form,
    defaultSleepGapDurationz: put(form.defaultSleepGapDurationz, index, window),
    sleepGapDurationz: put(form.sleepGapDurationz, index, window),
  }
}

/** One for each nap: what was entered, else its fallback. */
export const timesOf = (form: ScheduleForm): TimePartial[] =>
  form.fallbackScheduleTimePartialz.map((fallback, index) => form.scheduleTimePartialz[index] ?? fallback)

/** One more than there are naps: what was entered, else what is usual for that many. */
export function wakeWindowsOf({ sleepCount = 0, sleepGapDurationz }: ScheduleForm): HoursMinutes[] {
  const usual = toHoursMinutes((usualWakeMinutes[sleepCount - 1] ?? 0) * MINUTE)
  return range(sleepCount + 1).map((index) => sleepGapDurationz[index] ?? usual)
}

/** The one list that a record of the form's kind of schedule holds. */
export const toStoredSchedule = (form: ScheduleForm): Reminder =>
  form.scheduleTypeKey === 'FIXED'
    ? { scheduleTypeKey: 'FIXED', scheduleTimePartialz: timesOf(form) }
    : {
        scheduleTypeKey: 'WAKE_WINDOW',
        sleepGapDurationz: wakeWindowsOf(form).map(([hours, minutes]) => hours * HOUR + minutes * MINUTE),
      }

/** Fixed times lie within the day, each after the one before. */
export function scheduleError(form: ScheduleForm, night: Hours): FormErrorMap | undefined {
  if (form.scheduleTypeKey !== 'FIXED') return undefined
  const { bedDt, wakeDt } = toDay(night)
  const dts = timesOf(form).map((time) => setTimePartialAfter(wakeDt, time))
  const errors: FormErrorMap = {}
  for (const [index, dt] of dts.entries()) {
    if (dt >= bedDt) errors[timeField(index)] = 'outOfRange'
    else if (dt <= (dts[index - 1] ?? wakeDt)) errors[timeField(index)] = 'tooEarly'
  }
  return isEmpty(errors) ? undefined : errors
}

export const timeField = (index: number): string => `scheduleTimePartialz#${index}`

function toFallbackScheduleTimePartialz(night: Hours, count: number): TimePartial[] {
  const { bedDt, wakeDt } = toDay(night)
  const step = Math.round(duration(wakeDt, bedDt) / (count + 1) / GRID) * GRID
  return range(count).map((index) => toTimePartial(addDuration(wakeDt, (index + 1) * step)))
}

function toDay({ begin, end }: Hours) {
  const wakeDt = toDt(end)
  return { bedDt: setTimePartialAfter(wakeDt, begin), wakeDt }
}

const GRID = 5 * MINUTE
/** For 1 to 7 naps a day. */
const usualWakeMinutes = [330, 195, 135, 90, 75, 45, 35]

const toHoursMinutes = (ms: number): HoursMinutes => [Math.floor(ms / HOUR), Math.floor((ms % HOUR) / MINUTE)]
const put = <T>(list: Entered<T>, index: number, value: T): Entered<T> =>
  range(Math.max(list.length, index + 1)).map((at) => (at === index ? value : list[at]))
