import { describe, expect, test } from 'vitest'
import { HOUR, MINUTE } from '~/util/date'
import { elapsedSinceBegin, type PumpForm, pumpDuration, runPump } from './pump'
import { pickTime, type SpanFields, type SpanKey, touch, touchDate, untouched } from './span'

const at = (time: string) => new Date(`2025-03-05T${time}:00Z`)
type SpanEnd = 'beginDt' | 'endDt'
const toSpan = (text: string): SpanFields => {
  const [begin, end] = text.split('-')
  return { beginDt: begin ? at(begin) : null, endDt: end ? at(end) : null }
}
const toText = ({ beginDt, endDt }: SpanFields) =>
  [beginDt, endDt].map((dt) => dt?.toISOString().slice(11, 16) ?? '').join('-')

describe('a picked time', () => {
  /** `set` are the fields that were set before, the latest last. */
  const check = (name: string, span: string, picked: `${SpanEnd} ${string}`, set: SpanKey[], expected: string) =>
    test(name, () => {
      const [key, time] = picked.split(' ') as [SpanEnd, string]
      const touched = set.reduce((last, each) => touch(last, each), untouched)
      expect(toText({ ...toSpan(span), ...pickTime(key, toSpan(span), at(time), touched) })).toBe(expected)
    })
  check('begin leaves the end', '13:00-15:00', 'beginDt 14:00', [], '14:00-15:00')
  check('begin moves the end after a typed total', '13:00-15:00', 'beginDt 14:00', ['duration'], '14:00-16:00')
  check('begin leaves an end set after the total', '13:00-15:00', 'beginDt 14:00', ['duration', 'endDt'], '14:00-15:00')
  check('begin of an empty sleep is its end too', '-', 'beginDt 14:00', [], '14:00-14:00')
  check('begin takes an end along that followed it', '14:00-14:00', 'beginDt 13:00', ['beginDt'], '13:00-13:00')
  check('begin leaves an end that was picked', '14:00-14:00', 'beginDt 13:00', ['endDt'], '13:00-14:00')
  check('begin leaves the end of a short stored sleep', '14:00-14:00', 'beginDt 13:00', [], '13:00-14:00')
  check('begin of a running sleep leaves it running', '13:00-', 'beginDt 12:00', ['duration'], '12:00-')
  check('end leaves the begin', '13:00-15:00', 'endDt 16:00', [], '13:00-16:00')
  check('end moves the begin after a typed total', '13:00-15:00', 'endDt 16:00', ['duration'], '14:00-16:00')
  check('end of an empty sleep is its begin too', '-', 'endDt 14:00', [], '14:00-14:00')
  check('end takes a begin along that followed it', '14:00-14:00', 'endDt 15:00', ['endDt'], '15:00-15:00')
  check('end stops a running sleep', '13:00-', 'endDt 14:00', ['beginDt'], '13:00-14:00')
  test('end in the minute of the begin never lies before it', () => {
    const beginDt = new Date('2025-03-05T13:00:15Z')
    expect(pickTime('endDt', { beginDt, endDt: at('14:00') }, at('13:00'), untouched)).toEqual({ endDt: beginDt })
  })
})

describe('a picked date', () => {
  const on = (text: string) => new Date(`2025-03-${text}:00Z`)
  const stamp = (dt: Date | null | undefined) => dt?.toISOString().slice(8, 16)
  /** What is picked one after the other; a text without a time of day is a date. */
  const check = (name: string, span: [string, string], key: SpanEnd, picks: string[], expected: [string, string]) =>
    test(name, () => {
      let touched = untouched
      let form: SpanFields = { beginDt: on(span[0]), endDt: on(span[1]) }
      for (const text of picks) {
        const isDate = !text.includes('T')
        const picked = on(isDate ? `${text}${stamp(form[key])?.slice(2)}` : text)
        const next = { ...form, ...pickTime(key, form, picked, touched, isDate ? 'date' : 'time') }
        touched = isDate ? touchDate(touched, key, form) : touch(touched, key)
        form = next
      }
      expect([stamp(form.beginDt), stamp(form.endDt)]).toEqual(expected)
    })
  check('moves the whole sleep', ['05T13:00', '05T15:00'], 'beginDt', ['04'], ['04T13:00', '04T15:00'])
  check('and a night', ['05T20:00', '06T07:00'], 'beginDt', ['04', '04T19:30'], ['04T19:30', '05T07:00'])
  check('also by its end', ['05T13:00', '05T15:00'], 'endDt', ['04'], ['04T13:00', '04T15:00'])
  check(
    'over midnight, with its time, leaves the end',
    ['05T23:50', '06T06:00'],
    'beginDt',
    ['06', '06T00:10'],
    ['06T00:10', '06T06:00'],
  )
  check(
    'the same the other way',
    ['06T00:10', '06T06:00'],
    'beginDt',
    ['04', '05', '05T23:50'],
    ['05T23:50', '06T06:00'],
  )
  check('puts right what ended before it began', ['06T20:00', '06T07:00'], 'beginDt', ['05'], ['05T20:00', '06T07:00'])
})

test('pumping starts with the first run and adds up', () => {
  const started = runPump({}, { beginDt: at('10:00'), duration: 0, isStart: true }, at('10:00'))
  expect(started).toEqual({ beginDt: at('10:00'), breastLeftBeginDt: at('10:00'), breastLeftDuration: 0 })
  expect(pumpDuration(started, at('10:20'))).toBe(20 * MINUTE)
  const stopped = runPump(started, { beginDt: null, duration: 20 * MINUTE, isStop: true }, at('10:20'))
  expect(stopped).toMatchObject({ beginDt: at('10:00'), breastLeftBeginDt: null, breastLeftDuration: 20 * MINUTE })
  expect(pumpDuration(stopped)).toBe(20 * MINUTE)
  const again = runPump(stopped, { beginDt: at('10:30'), duration: 20 * MINUTE, isStart: true }, at('10:30'))
  expect(pumpDuration(again, at('10:35'))).toBe(25 * MINUTE)
})

test('the time of pumping is rounded to whole minutes', () =>
  expect([89_999, 90_000].map((breastLeftDuration) => pumpDuration({ breastLeftDuration }))).toEqual([60_000, 120_000]))

test('the total that is offered is the time since the begin', () => {
  const offered = (form: PumpForm) => elapsedSinceBegin(form, new Date('2025-03-05T12:00:40Z'))
  expect(offered({ beginDt: at('10:00') })).toBe(2 * HOUR)
  const none = [
    {},
    { beginDt: at('12:30') },
    { beginDt: new Date('2025-03-04T11:00Z') },
    { beginDt: at('10:00'), key: 'stored' },
    { beginDt: at('10:00'), supposedBeginDt: at('10:00') },
  ]
  expect(none.map(offered)).toEqual(none.map(() => undefined))
})
