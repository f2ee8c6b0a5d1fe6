import { describe, expect, test } from 'vitest'
import { HOUR, MINUTE } from '~/util/date'
import { elapsedSinceBegin, type PumpForm, pumpDuration, runPump } from './pump'
import { pickBegin, pickEnd, type SpanFields, type SpanKey, touch, untouched } from './span'

const at = (time: string) => new Date(`2025-03-05T${time}:00Z`)
const touchedz = (keyz: SpanKey[]) => keyz.reduce(touch, untouched)
const toSpan = (text: string): SpanFields => {
  const [begin, end] = text.split('-')
  return { beginDt: begin ? at(begin) : null, endDt: end ? at(end) : null }
}
const toText = ({ beginDt, endDt }: SpanFields) =>
  [beginDt, endDt].map((dt) => dt?.toISOString().slice(11, 16) ?? '').join('-')
const after = (span: SpanFields, change: SpanFields) => toText({ ...span, ...change })

describe('a picked begin', () => {
  const check = (name: string, span: string, picked: string, touched: SpanKey[], expected: string) =>
    // opening the field already touches it
    test(name, () =>
      expect(after(toSpan(span), pickBegin(toSpan(span), at(picked), touchedz([...touched, 'beginDt'])))).toBe(
        expected,
      ),
    )
  check('leaves the end', '13:00-15:00', '14:00', [], '14:00-15:00')
  check('moves the end after a typed total', '13:00-15:00', '14:00', ['duration'], '14:00-16:00')
  check('leaves an end picked after the total', '13:00-15:00', '14:00', ['duration', 'endDt'], '14:00-15:00')
  check('of an empty sleep is its end too', '-', '14:00', [], '14:00-14:00')
  check('takes the end of an empty sleep along', '14:00-14:00', '13:00', [], '13:00-13:00')
  check('leaves an end that was picked', '14:00-14:00', '13:00', ['endDt'], '13:00-14:00')
  check('of a running sleep leaves it running', '13:00-', '12:00', ['duration'], '12:00-')
})

describe('a picked end', () => {
  const check = (name: string, span: string, picked: string, touched: SpanKey[], expected: string) =>
    test(name, () =>
      expect(after(toSpan(span), pickEnd(toSpan(span), at(picked), touchedz([...touched, 'endDt'])))).toBe(expected),
    )
  check('leaves the begin', '13:00-15:00', '16:00', [], '13:00-16:00')
  check('moves the begin after a typed total', '13:00-15:00', '16:00', ['duration'], '14:00-16:00')
  check('of an empty sleep is its begin too', '-', '14:00', [], '14:00-14:00')
  check('stops a running sleep', '13:00-', '14:00', ['beginDt'], '13:00-14:00')
  test('in the minute of the begin never lies before it', () => {
    const beginDt = new Date('2025-03-05T13:00:15Z')
    expect(pickEnd({ beginDt, endDt: at('14:00') }, at('13:00'), untouched)).toEqual({ endDt: beginDt })
  })
})

test('pumping starts with the first run and adds up', () => {
  const started = runPump({}, { beginDt: at('10:00'), duration: 0, isStart: true }, at('10:00'))
  expect(started).toEqual({ beginDt: at('10:00'), breastLeftBeginDt: at('10:00'), breastLeftDuration: 0 })
  expect(pumpDuration(started, at('10:20'))).toBe(20 * MINUTE)
  const stopped = runPump(started, { beginDt: null, duration: 20 * MINUTE, isStop: true }, at('10:20'))
  expect(stopped).toEqual({ beginDt: at('10:00'), breastLeftBeginDt: null, breastLeftDuration: 20 * MINUTE })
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
  ]
  expect(none.map(offered)).toEqual(none.map(() => undefined))
})
