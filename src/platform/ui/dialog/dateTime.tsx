import { useCallback, useState } from 'react'
import { platform } from '~/platform'
import {
  addDuration,
  beginOfMinute,
  isEqualTimePartial,
  MINUTE,
  minutesOfDay,
  setTimePartial,
  type TimePartial,
  toTimePartial,
} from '~/util/date'
import { MONTHS } from '~/util/format/pattern'
import { range } from '~/util/list'
import { twoDigits } from '~/util/text'
import { ask } from '../overlay'
import { Dialog } from './Dialog'
import { Wheel } from './Wheel'

export interface DateTimePickerOptions {
  mode: 'date' | 'time'
  value: Date
  /** Accepted for callers that name one; there is one look. */
  display?: 'default' | 'spinner'
  title?: string
}

/** Asks for a date or a time; null when it was closed. A date keeps the time of day of `value`, a time keeps its date. */
export function showDateTimePicker({ mode, value, title }: DateTimePickerOptions): Promise<Date | null> {
  const Picker = mode === 'date' ? DatePicker : TimePicker
  return ask<Date | null>(
    (answer) => <Picker title={title} value={value} onAnswer={answer} />,
    (answer) => answer(null),
  )
}

interface PickerProps {
  title?: string
  value: Date
  onAnswer: (value: Date | null) => void
}

function DatePicker({ title = 'Select date', value, onAnswer }: PickerProps) {
  const [date, setDate] = useState(value)
  const firstYear = Math.min(new Date().getFullYear() - 100, value.getFullYear())
  const years = range(Math.max(new Date().getFullYear() + 10, value.getFullYear()) - firstYear + 1).map((at) =>
    String(firstYear + at),
  )
  const onYear = useCallback(
    (at: number) => setDate((old) => withDate(old, firstYear + at, old.getMonth(), old.getDate())),
    [firstYear],
  )
  const onMonth = useCallback((at: number) => setDate((old) => withDate(old, old.getFullYear(), at, old.getDate())), [])
  const onDay = useCallback(
    (at: number) => setDate((old) => withDate(old, old.getFullYear(), old.getMonth(), at + 1)),
    [],
  )
  const days = range(daysInMonth(date.getFullYear(), date.getMonth())).map((at) => String(at + 1))
  return (
    <PickerSheet title={title} value={date} onAnswer={onAnswer}>
      <Wheel label="Month" values={MONTHS} index={date.getMonth()} onChange={onMonth} />
      <Wheel label="Day" values={days} index={date.getDate() - 1} onChange={onDay} />
      <Wheel label="Year" values={years} index={date.getFullYear() - firstYear} onChange={onYear} />
    </PickerSheet>
  )
}

function TimePicker({ title = 'Select time', value, onAnswer }: PickerProps) {
  const [date, setDate] = useState(value)
  const hour24 = Boolean(platform.host.locale.timeHour24)
  const afternoon = date.getHours() >= 12
  const onHour = useCallback(
    (at: number) =>
      setDate((old) =>
        withTime(old, { hours: hour24 ? at : at + (old.getHours() >= 12 ? 12 : 0), minutes: old.getMinutes() }),
      ),
    [hour24],
  )
  const onMinute = useCallback(
    (at: number) => setDate((old) => withTime(old, { hours: old.getHours(), minutes: at })),
    [],
  )
  const onHalf = useCallback(
    (at: number) =>
      setDate((old) => withTime(old, { hours: (old.getHours() % 12) + at * 12, minutes: old.getMinutes() })),
    [],
  )
  return (
    <PickerSheet title={title} value={date} onAnswer={onAnswer}>
      <Wheel
        label="Hour"
        values={hour24 ? hours24 : hours12}
        index={hour24 ? date.getHours() : date.getHours() % 12}
        onChange={onHour}
      />
      <Wheel label="Minute" values={minutes} index={date.getMinutes()} onChange={onMinute} />
      {!hour24 && <Wheel label="AM or PM" values={['AM', 'PM']} index={afternoon ? 1 : 0} onChange={onHalf} />}
    </PickerSheet>
  )
}

const hours24 = range(24).map(String)
const hours12 = ['12', ...range(11).map((at) => String(at + 1))]
const minutes = range(60).map(twoDigits)

function PickerSheet({ title, value, onAnswer, children }: PickerProps & { children: React.ReactNode }) {
  return (
    <Dialog kind="sheet" title={title} onDismiss={() => onAnswer(null)}>
      <div className="ui-wheels">{children}</div>
      <div className="ui-buttons ui-row">
        <button type="button" className="ui-button ui-cancel" onClick={() => onAnswer(null)}>
          Cancel
        </button>
        <button type="button" className="ui-button ui-default ui-strong" onClick={() => onAnswer(value)}>
          Done
        </button>
      </div>
    </Dialog>
  )
}

const daysInMonth = (year: number, month: number) => new Date(year, month + 1, 0).getDate()

/** The 31st becomes the last day of a shorter month, not a day of the next one. */
export function withDate(old: Date, year: number, month: number, day: number): Date {
  const date = new Date(old)
  date.setFullYear(year, month, Math.min(day, daysInMonth(year, month)))
  return date
}

/** That time on the same day. In the hour that comes twice, another minute of the second one isn't an hour earlier. */
export function withTime(old: Date, time: TimePartial): Date {
  const moved = addDuration(old, (minutesOfDay(time) - minutesOfDay(toTimePartial(old))) * MINUTE)
  return isEqualTimePartial(toTimePartial(moved), time) ? beginOfMinute(moved) : setTimePartial(old, time)
}
