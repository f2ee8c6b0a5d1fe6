import { expect, test } from 'vitest'
import type { TimePartial } from '~/util/date'
import { withEnd } from '~/util/date'
import { type Hours, invertBeginEnd } from '../editor/hours'
import {
  emptySchedule,
  type ScheduleForm,
  scheduleError,
  timesOf,
  toScheduleForm,
  toStoredSchedule,
  wakeWindowsOf,
  withCount,
  withTime,
  withWakeWindow,
} from './scheduleForm'
import { inOtherHalf, withHour12, withHour24, withMinute } from './typedTime'

const at = (text = ''): TimePartial => ({ hours: Number(text.slice(0, 2)), minutes: Number(text.slice(3)) })
const show = (...times: TimePartial[]) =>
  times
    .map(({ hours, minutes }) => [hours, minutes].map((part = 0) => String(part).padStart(2, '0')).join(':'))
    .join(' ')
const day = (text: string): Hours => ({ begin: at(text.split('-')[0]), end: at(text.split('-')[1]) })
const nightOf = (text: string) => invertBeginEnd(day(text))
const night = nightOf('07:00-19:00')
const fixed = (count: number, of = night) => withCount({ ...emptySchedule, scheduleTypeKey: 'FIXED' }, count, of)

test.each([
  ['07:00-19:00', 1, '13:00'],
  ['07:00-19:00', 3, '10:00 13:00 16:00'],
  ['07:00-19:00', 7, '08:30 10:00 11:30 13:00 14:30 16:00 17:30'],
  ['06:30-19:00', 3, '09:40 12:50 16:00'],
  ['07:00-01:00', 2, '13:00 19:00'],
])('%s with %i naps: %s', (hours, count, times) => expect(show(...timesOf(fixed(count, nightOf(hours))))).toBe(times))

test.each([
  ['07:00-19:00', '20:00 10:00', ['outOfRange', 'tooEarly']],
  ['07:00-19:00', '07:00', ['outOfRange']],
  ['07:00-19:00', '07:01 19:00', [undefined, 'outOfRange']],
  ['07:00-19:00', '10:00 10:00 18:59', [undefined, 'tooEarly', undefined]],
  ['07:00-01:00', '13:00 00:30', [undefined, undefined]],
  ['22:00-02:00', '23:30 03:00', [undefined, 'outOfRange']],
])('%s, naps at %s: %j', (hours, typed, codes) => {
  const times = typed.split(' ').map(at)
  const form = times.reduce((before, time, index) => withTime(before, index, time), fixed(times.length))
  const errors = scheduleError(form, nightOf(hours))
  expect(times.map((_, index) => errors?.[`scheduleTimePartialz#${index}`])).toEqual(codes)
  expect(scheduleError({ ...form, scheduleTypeKey: 'WAKE_WINDOW' }, nightOf(hours))).toBeUndefined()
})

test('what was typed outlasts 5 → 2 → 5 naps, and what is out of sight is neither checked nor stored', () => {
  const five = withWakeWindow(withTime(withTime(fixed(5), 0, at('08:15')), 4, at('21:00')), 5, [2, 5])
  const two = withCount(five, 2, night)
  expect(toStoredSchedule(two)).toEqual({ scheduleTypeKey: 'FIXED', scheduleTimePartialz: [at('08:15'), at('15:00')] })
  expect(scheduleError(two, night)).toBeUndefined()
  const again = withCount(two, 5, night)
  expect(show(...timesOf(again))).toBe('08:15 11:00 13:00 15:00 21:00')
  expect(wakeWindowsOf(again).slice(4).flat()).toEqual([1, 15, 2, 5])
})

test('a stored schedule shows as it is, until the count changes', () => {
  const form = toScheduleForm({ scheduleTimePartialz: [at('09:00'), at('14:00')] }, 2, night)
  expect(show(...timesOf(form))).toBe('09:00 14:00')
  expect(show(...timesOf(withCount(withTime(form, 1, at('12:00')), 3, night)))).toBe('10:00 12:00 16:00')
  const windows = toScheduleForm({ sleepGapDurationz: [5_400_000, 60_000] }, 1, night)
  expect(wakeWindowsOf(windows).flat()).toEqual([1, 30, 0, 1])
})

test('two untouched naps by wake windows are three times 3h 15m, without the fixed times', () => {
  const form: ScheduleForm = { ...withTime(fixed(2), 0, at('09:00')), scheduleTypeKey: 'WAKE_WINDOW' }
  expect(toStoredSchedule(form)).toEqual({
    scheduleTypeKey: 'WAKE_WINDOW',
    sleepGapDurationz: [11_700_000, 11_700_000, 11_700_000],
  })
})

test.each([
  [0, 0, [0, 1]],
  [30, 0, [23, 0]],
  [2, 75, [3, 15]],
  [0, 120, [2, 0]],
  [23, 90, [23, 59]],
])('a wake window typed as %ih %im is %j', (hours, minutes, kept) =>
  expect(wakeWindowsOf(withWakeWindow(fixed(1), 0, [hours, minutes]))[0]).toEqual(kept),
)

const typeInto = { hour12: withHour12, hour24: withHour24, minute: withMinute, half: inOtherHalf }
test.each([
  ['hour12', '12:30', '3', '15:30'],
  ['hour12', '12:30', '12', '12:30'],
  ['hour12', '00:15', '12', '00:15'],
  ['hour12', '00:15', '9', '09:15'],
  ['hour12', '09:00', '15', '15:00'],
  ['hour12', '14:00', '0', '12:00'],
  ['hour12', '09:00', null, '01:00'],
  ['hour24', '09:00', '24', '23:00'],
  ['hour24', '09:00', null, '00:00'],
  ['minute', '09:00', '75', '09:59'],
  ['half', '23:45', null, '11:45'],
  ['half', '00:05', null, '12:05'],
] as const)('%s of %s, given %s: %s', (part, time, typed, result) =>
  expect(show(typeInto[part](at(time), typed))).toBe(result),
)

test.each([
  ['07:00-19:00', 'begin', '19:00', '19:00 19:01'],
  ['07:00-19:00', 'end', '07:00', '07:01 07:00'],
  ['07:00-18:59', 'begin', '18:59', '18:59 19:00'],
  ['07:00-23:59', 'begin', '23:59', '23:59 00:00'],
  ['07:00-19:00', 'end', '22:00', '07:00 22:00'],
] as const)('hours %s with the %s at %s: %s', (hours, which, time, result) => {
  const { begin, end } = withEnd(day(hours), which, at(time))
  expect(show(begin, end)).toBe(result)
})
