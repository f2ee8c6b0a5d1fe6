/*
 * Checks the arithmetic behind the calendar without drawing anything: where pills lie, how a day
 * reads in words, how columns share a width and where the night falls. Pill cases are short
 * strings, which toInfoz turns into records and layOut hands to layOutPills; spanOf turns the
 * result back into clock times to compare.
 */
import { describe, expect, test } from 'vitest'
import type { Track, TrackTypeKey } from '~/commons/types'
import { uiConfig } from '~/ui/uiConfig'
import { DAY } from '~/util/date'
import { format } from '~/util/format'
import { Columns } from './columns'
import { describeDay } from './describeDay'
import { layOutPills, type PillDay, type PillInfo } from './layOutPills'
import { toNightInfo } from './night'

/**
 * The string has no offset, so this is midnight in the machine's local time.
 */
const dateDts = Date.parse('2025-03-05T00:00')
/** "10:00" on the day, "y21:00" on the day before. */
const at = (time: string) => new Date(Date.parse(`2025-03-05T${time.slice(-5)}`) - (time.startsWith('y') ? DAY : 0))
const typez: Record<string, TrackTypeKey> = { diaper: 'DIAPER', bottle: 'FEED.BOTTLE', sleep: 'SLEEP' }
/** "sleep 13:00-15:00, diaper 14:30" */
const toInfoz = (records: string): PillInfo[] =>
  records.split(', ').map((record, index) => {
    // Without a second time, end is undefined, which for a sleep means a timer still running.
    const [type = '', begin = '', end] = record.split(/[ -]/)
    const track = { key: `r${index}`, trackTypeKey: typez[type], beginDt: at(begin), endDt: end ? at(end) : undefined }
    return { track: track as Track }
  })
/**
 * A day long past: the present is capped at the next midnight and at the one after, as in
 * TimelineItem.
 */
const pastDay = { dateDts, nextDateDts: dateDts + DAY, nowOrLastDts: dateDts + DAY, nowOrNext2Dts: dateDts + 2 * DAY }
const todayAt = (time: string) => ({ nowOrLastDts: Number(at(time)), nowOrNext2Dts: Number(at(time)) })
const layOut = (records: string, day?: Partial<PillDay>) => layOutPills(toInfoz(records), { ...pastDay, ...day })
const spanOf = ({ begin, end }: { begin: number; end: number }) => `${format(begin, 'HH:mm')}-${format(end, 'HH:mm')}`

describe('pills', () => {
  const check = (records: string, drawn: string, day?: Partial<PillDay>) =>
    test(`${records} → ${drawn}`, () => expect(layOut(records, day).map(spanOf).join(' ')).toBe(drawn))
  check('diaper 10:00', '10:00-10:18')
  // Each makes room for the one before: recorded at 10:01, the second begins at 10:18, when the
  // first ends.
  check('diaper 10:00, diaper 10:01, diaper 10:02', '10:00-10:18 10:18-10:36 10:36-10:54')
  check('bottle 10:00, bottle 10:05, bottle 10:10', '10:00-10:27 10:18-10:45 10:36-11:03')
  check('bottle 10:00, bottle 10:05', '10:00-10:36 10:27-11:03', { trackMinMinutes: 27, trackFixedMinutes: 36 })
  check('sleep 13:00-15:00, diaper 13:05', '13:00-15:00 13:18-13:36')
  // The sleep is lengthened to 15:06, 18 minutes past the diaper's end at 14:48, so its tail still
  // shows.
  check('sleep 13:00-15:00, diaper 14:30', '13:00-15:06 14:30-14:48')
  check('sleep 13:00-15:00, diaper 14:50', '13:00-15:00 14:50-15:08')
  check('diaper 23:55', '23:42-00:13')
  // The ends are those of pills pushed down, for the diaper 00:08 plus 18 minutes; the begins are
  // counted back from midnight in steps of 18 minutes, to 23:42 and 23:24.
  check('bottle 23:50, diaper 23:55', '23:24-00:17 23:42-00:26')
  check('bottle 23:30, diaper 23:50', '23:24-23:57 23:42-00:08')
  check('diaper 23:20, diaper 23:40, diaper 23:59', '23:06-23:38 23:24-23:58 23:42-00:17')
  check('sleep y21:00-06:00, sleep y23:00-01:00', '00:00-06:00 00:00-01:00')
  check('sleep y21:00', '00:00-06:00', todayAt('06:00'))
  check('sleep 09:30', '09:30-09:48', todayAt('09:40'))
  check('sleep 21:00', '21:00-00:00')
  // A sleep that was never ended is cut off just short of 24 hours after its begin.
  check('sleep y21:00', '00:00-20:59')

  test('pills that touch share one line, and one from the day before has none', () =>
    expect(layOut('sleep y21:00-06:00, diaper 10:00, diaper 10:05').map(({ hasPrev }) => hasPrev)).toEqual([
      true,
      false,
      true,
    ]))

  test('a timer is in error once it has run too long', () =>
    expect([todayAt('06:00'), todayAt('22:00')].map((day) => layOut('sleep y21:00', day)[0]?.error)).toEqual([
      false,
      true,
    ]))

  test('slices cut a pill where it begins to count', () => {
    // The last slice begins where the sleep ends, and so yields no segment.
    const slicez = [
      { beginDt: at('18:00'), include: false },
      { beginDt: at('19:00'), include: true },
      { beginDt: at('21:00'), include: false },
    ]
    const segments = layOutPills(
      toInfoz('sleep 18:00-21:00').map((info) => ({ ...info, slicez })),
      pastDay,
    )
    expect(segments.map((part) => [spanOf(part), part.include, part.hasPrev, part.hasNext])).toEqual([
      ['18:00-19:00', false, false, true],
      ['19:00-21:00', true, true, false],
    ])
  })

  test('a day in words', () =>
    expect(describeDay(toInfoz('sleep 13:00-15:00, diaper 14:30'), uiConfig.std).replace(/\s/g, ' ')).toBe(
      'Sleep 1:00 PM to 3:00 PM, Diaper 2:30 PM',
    ))
})

describe('columns', () => {
  const widths = (count: number, width?: number) =>
    Array.from({ length: count }, (_, index) => new Columns(count, width).layoutOf(index).width)

  test('are estimated until they are measured', () => {
    expect(widths(4, 360 - 36)).toEqual([81, 81, 81, 81])
    expect(widths(2)).toEqual([500, 500])
  })
  test.each([
    [7, 354],
    [14, 324],
    [4, 375.5],
  ])('%i of them fill %d points exactly, on every page', (count, width) => {
    // 354 doesn't divide evenly by 7, yet the widths must add up to it exactly, and after 500
    // pages no rounding may have piled up.
    expect(widths(count, width).reduce((sum, each) => sum + each)).toBe(width)
    expect(new Columns(count, width).offsetOf(500 * count)).toBe(500 * width)
  })

  const week = new Columns(7, 350)
  // Columns are 50 wide: at offset 19 the first still shows 31, or 62 %, and the eighth only 38 %.
  // At 25 both show half, and neither counts.
  test.each([
    [0, 0, 6],
    [19, 0, 6],
    [25, 1, 6],
    [31, 1, 7],
    [650, 13, 19],
  ])('at offset %i, those from %i to %i show 60 %% or more', (offset, first, last) =>
    expect(week.visibleAt(offset, 20)).toEqual({ first, last }),
  )
  test('a column is brought to either edge or the middle, never beyond the ends', () => {
    // Column 10 begins at 500; to stand at the far edge it needs 500 - (350 - 50) = 200.
    expect([0, 0.5, 1].map((position) => week.offsetToShow(10, position, 20))).toEqual([500, 350, 200])
    expect([week.offsetToShow(19, 0, 20), week.offsetToShow(2, 1, 20), week.offsetToShow(2, 0, 3)]).toEqual([650, 0, 0])
  })
  test('snap at each column or each page', () => {
    expect(week.snapOffsets(3, false)).toEqual([0, 50, 100])
    expect(week.snapOffsets(14, true)).toEqual([0, 350])
  })
})

// The span is the night itself, unless that crosses midnight; then it is the day between. Equal
// hours leave no span.
test.each([
  [19, 7, true, { begin: 7 / 24, end: 19 / 24 }],
  [1, 5, false, { begin: 1 / 24, end: 5 / 24 }],
  [7, 7, false, null],
])('a night from %i to %i', (begin, end, isNightFirst, info) =>
  expect(toNightInfo({ begin: { hours: begin }, end: { hours: end } })).toEqual({ isNightFirst, info }),
)
