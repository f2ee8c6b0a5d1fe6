import { afterEach, expect, test, vi } from 'vitest'
import { nightBeginEnd } from '~/client/constants'
import type { TrackForm } from '~/commons/types'
import { uiConfig } from '~/ui/uiConfig'
import { duration, HOUR } from '~/util/date'
import { Decimal } from '~/util/decimal'
import { format } from '~/util/format'
import { range } from '~/util/list'
import { toAxisInfo } from '../graph/axisInfo'
import { toBarPartz, toPillPartz } from '../graph/partz'
import { at, diaper, type Entry, plain, sleep, trendOf } from '../testing/trendOf'
import { TrendType } from '../type/TrendType'
import { toGapz } from './gapz'
import { includeTimePartial } from './night'
import { partialDayEndingAt } from './partialDay'
import type { TrendGraph } from './types'

afterEach(() => vi.unstubAllEnvs())

const bottle = (time: string, fields: Partial<TrackForm>): Entry => [time, { trackTypeKey: 'FEED.BOTTLE', ...fields }]
const ml = (value: number) => ({ bottleVolume: Decimal(value), bottleVolumeUnitKey: 'ML' })

const hoursByDay = ({ dayz }: TrendGraph, count: number) =>
  dayz.slice(0, count).map(({ current }) => current.amountValue / HOUR)

test('today is held against yesterday until this time, and in the graph against all of it', async () => {
  const times = ['03-04 08:00', '03-04 10:00', '03-04 10:01', '03-05 01:00', '03-05 05:00', '03-05 09:00']
  const graph = (
    await trendOf(
      '03-05 10:00',
      times.map((time) => diaper(time)),
    )
  )('DIAPER_COUNT', 'D01')
  expect(graph.diff).toMatchObject({
    amountValue: 1,
    detail: 'More diapers compared to the same time yesterday',
    partialDay: true,
  })
  expect(graph.diffGraph).toMatchObject({ amountValue: 0, detail: 'Same diapers as yesterday' })
  expect(graph.dayz[0]).toMatchObject({ diff: graph.diff, diffGraph: graph.diffGraph })
  expect([graph.dayz[1]?.diff, graph.dayz[1]?.prev]).toEqual([undefined, undefined])
})

test.each([
  ['three days ago', '03-02 08:00', 2],
  ['today', '03-05 01:00', 7],
])('seven diapers since the first record %s', async (_, first, perDay) => {
  const graphOf = await trendOf('03-05 12:00', [diaper(first), ...range(6).map(() => diaper('03-05 09:00'))])
  expect(graphOf('DIAPER_COUNT', 'D07').current.amountValue).toBe(perDay)
})

test('each trend counts from the first record of its own group', async () => {
  const eight = range(8)
  const graphOf = await trendOf('03-17 12:00', [
    ['03-01 00:00', { trackTypeKey: 'GROW', weight: Decimal(7), weightUnitKey: 'LB' }],
    ['03-05 08:00', { trackTypeKey: 'PUMP' }],
    // two days of breastfeeds only, which are days without bottles
    ['03-15 08:00', { trackTypeKey: 'FEED.BREAST', breastLeftDuration: 600_000 }],
    ...eight.map(() => diaper('03-17 09:00')),
    ...eight.map(() => bottle('03-17 09:00', ml(90))),
  ])
  const perDay = (key: string) => plain(graphOf(key, 'D14').current.amount)
  expect([perDay('DIAPER_COUNT'), perDay('FEED_BOTTLE_AMOUNT'), perDay('PUMP_COUNT')]).toEqual([
    '8 diapers',
    '288 mL',
    '0.1 sessions',
  ])
})

/** The amount, and the sentence about its change. */
const said = ({ current, diff }: TrendGraph) => plain(`${current.amount} ${diff?.detail ?? ''}`.trim())

test.each<[string, string, 'D01' | 'D07', Entry[], string]>([
  ['a nap length before the first nap', 'SLEEP_PER_DURATION', 'D01', [sleep('03-04 09:00', '03-04 10:30')], '–'],
  ['one after a day without', 'SLEEP_PER_DURATION', 'D01', [sleep('03-05 09:00', '03-05 10:30')], '1h 30m'],
  ['the size of no bottle', 'FEED_BOTTLE_PER_AMOUNT', 'D01', [], '–'],
  ['one feed, and no time between feeds', 'FEED_PER_GAP_DURATION', 'D07', [bottle('03-05 09:00', {})], '–'],
  [
    'no diaper today',
    'DIAPER_COUNT',
    'D01',
    [diaper('03-04 09:00')],
    '0 diapers Fewer diapers compared to the same time yesterday',
  ],
  ['the first day', 'DIAPER_COUNT', 'D07', range(3).map(() => diaper('03-05 09:00')), '3 diapers'],
  ['a first diaper yesterday, later than now', 'DIAPER_COUNT', 'D01', [diaper('03-04 15:00')], '0 diapers'],
  [
    'the second week',
    'DIAPER_COUNT',
    'D07',
    [diaper('02-26 09:00'), diaper('03-05 09:00')],
    '0.2 diapers Fewer diapers than the previous 7 days',
  ],
])('%s', async (_, key, period, entryz, expected) =>
  expect(said((await trendOf('03-05 12:00', entryz))(key, period))).toBe(expected),
)

test.each([
  ['day', '05:00', 0],
  ['day', '13:00', 0.5],
  ['day', '20:00', 1],
  ['night', '10:00', 7 / 12],
  ['night', '21:00', 9 / 12],
] as const)('how much of the %s has passed at %s', (dayNight, time, share) => {
  const window = includeTimePartial(dayNight, nightBeginEnd)
  expect(partialDayEndingAt({ nowDt: at(`03-05 ${time}`), window })).toBe(share)
})

test('a mixed diaper is wet and dirty in the legend, and one diaper everywhere else', async () => {
  const week = [...range(10).map(() => diaper('03-02 09:00')), ...range(3).map(() => diaper('03-03 09:00', 'mixed'))]
  const graph = (await trendOf('03-15 12:00', [...week, diaper('03-15 09:00', 'mixed')]))('DIAPER_COUNT', 'D07')
  const { current, variantz } = graph.prevGraphItem
  expect(current.amountValue).toBe(1.8)
  expect(variantz.filter(({ hidden }) => !hidden)).toMatchObject([
    { label: 'Dirty', amount: '0.4', amountValueGraph: 0 },
    { label: 'Wet', amount: '1.9', amountValueGraph: 1.4 },
  ])
  const one = [{ from: 0, to: 1, colorKey: 'diaperWet', halfColorKey: 'diaperDirty' }]
  expect(graph.dayz.slice(0, 1).flatMap(toPillPartz)).toEqual(one)
  expect(graph.dayz.slice(0, 1).flatMap(toBarPartz)).toEqual(one)
  expect(graph.dayz[0]?.trackInfoz).toMatchObject([{ colorKey: 'diaperWet', halfColorKey: 'diaperDirty' }])
})

test('what is of the night shows in a daytime trend, but is none of its entries', async () => {
  const graph = (
    await trendOf('03-05 12:00', [
      diaper('03-04 09:00'),
      diaper('03-05 06:59'),
      diaper('03-05 07:00'),
      sleep('03-05 08:00'),
    ])
  )('DIAPER_COUNT_DAY', 'D01')
  expect(graph.dayz[0]?.trackInfoz.map(({ include }) => include)).toEqual([false, true])
  expect(graph.trackz.map(({ beginDt }) => beginDt)).toEqual([at('03-05 07:00'), at('03-04 09:00')])
})

const slicez = ({ dayz }: TrendGraph) =>
  dayz[0]?.trackInfoz[0]?.slicez?.map(({ beginDt, include }) => `${format(beginDt, 'HH:mm')} ${include ? 'in' : 'out'}`)

test('a sleep is cut at midnight and at the borders of the night', async () => {
  const graphOf = await trendOf('03-05 12:00', [sleep('03-04 18:00', '03-05 08:00')])
  expect(hoursByDay(graphOf('SLEEP_DURATION_DAY', 'D07'), 2)).toEqual([1, 1])
  expect(hoursByDay(graphOf('SLEEP_DURATION_NIGHT', 'D07'), 2)).toEqual([7, 5])
  expect(slicez(graphOf('SLEEP_DURATION_NIGHT', 'D01'))).toEqual(['18:00 out', '19:00 in', '07:00 out'])
  expect(graphOf('SLEEP_DURATION', 'D01').trackz).toHaveLength(1)

  const early = await trendOf('03-05 12:00', [sleep('03-05 03:00', '03-05 04:00')])
  expect(slicez(early('SLEEP_DURATION_NIGHT', 'D01'))).toEqual(['03:00 in'])
  expect(slicez(early('SLEEP_DURATION_DAY', 'D01'))).toEqual(['03:00 out'])
  expect(early('SLEEP_DURATION_DAY', 'D01').trackz).toEqual([])
})

test('a sleep that ends soon after midnight is cut there, also when the clocks skipped the midnight before', async () => {
  vi.stubEnv('TZ', 'Africa/Cairo')
  const night = { begin: { hours: 0, minutes: 15 }, end: { hours: 7 } }
  const graphOf = await trendOf('04-26 12:00', [sleep('04-25 22:00', '04-26 00:45')], night)
  expect(slicez(graphOf('SLEEP_DURATION_NIGHT', 'D01'))).toEqual(['22:00 out', '00:15 in'])
})

test('a sleep of yesterday is cut at this time', async () => {
  const graph = (await trendOf('03-05 10:00', [sleep('03-04 08:00', '03-04 12:00')]))('SLEEP_DURATION', 'D01')
  expect([graph.diff?.amountValue, graph.diffGraph?.amountValue]).toEqual([-2 * HOUR, -4 * HOUR])
})

test('a night that ends as it begins has no hours', async () => {
  const graphOf = await trendOf('03-05 12:00', [sleep('03-04 18:00', '03-05 08:00')], {
    begin: { hours: 7 },
    end: { hours: 7 },
  })
  for (const graph of [graphOf('SLEEP_DURATION_DAY', 'D07'), graphOf('SLEEP_DURATION_NIGHT', 'D07')])
    expect([graph.current.amountValue, slicez(graph)]).toEqual([0, undefined])
})

test('a sleep that ends in the far future is cut like the longest one there can be', async () => {
  const graphOf = await trendOf('03-05 12:00', [['03-04 18:00', { trackTypeKey: 'SLEEP', endDt: new Date(8e15) }]])
  expect(slicez(graphOf('SLEEP_DURATION_NIGHT', 'D14'))).toEqual(['18:00 out', '19:00 in', '07:00 out'])
})

test('and is no nap on the days after that', async () => {
  // the night is so short that the sleep's middle, wherever it lies, is of the day
  const night = { begin: { hours: 3, minutes: 0 }, end: { hours: 3, minutes: 1 } }
  const graphOf = await trendOf('03-05 12:00', [sleep('03-01 13:00', '12-24 13:00')], night)
  const napz = graphOf('SLEEP_COUNT_DAY', 'D07').dayz.map(({ current }) => Number(current.amountValue))
  expect(napz.slice(0, 5)).toEqual([0, 0, 0, 1, 1])
})

test('the longest sleep of one day is not that of the day before, too', async () => {
  const graphOf = await trendOf('03-05 18:00', [
    sleep('03-04 12:00', '03-04 15:00'),
    sleep('03-04 20:00', '03-05 06:00'),
    sleep('03-05 12:00', '03-05 14:00'),
  ])
  const graph = graphOf('SLEEP_MAX_DURATION', 'D07')
  expect([...hoursByDay(graph, 2), plain(graph.current.amount)]).toEqual([10, 3, '6h 30m'])
  expect(graph.dayz.slice(0, 2).map(({ trackInfoz }) => trackInfoz.map(({ include }) => include))).toEqual([
    [true, false],
    [true, true],
  ])
  expect(hoursByDay(graphOf('SLEEP_MAX_DURATION', 'D01'), 2)).toEqual([10, 3])

  const midnight = await trendOf('03-05 18:00', [
    sleep('03-04 20:00', '03-05 00:00'),
    sleep('03-05 12:00', '03-05 14:00'),
  ])
  expect(hoursByDay(midnight('SLEEP_MAX_DURATION', 'D07'), 2)).toEqual([2, 4])
})

test.each([
  [['08:00 09:00', '09:00 10:00', '09:15 09:30', '10:30 11:00'], [1_800_000]],
  [['08:00 08:00', '08:00 08:00', '08:01 08:01'], [60_000]],
  [[], []],
])('the gaps between %j', (spanz, lengthz) => {
  const gapz = toGapz(
    spanz.map((span) => ({ beginDt: at(`03-05 ${span.slice(0, 5)}`), endDt: at(`03-05 ${span.slice(6)}`) })),
  )
  expect(gapz.map(({ beginDt, endDt }) => duration(beginDt, endDt))).toEqual(lengthz)
})

test('a feed whose timer runs over midnight counts on both days', async () => {
  const graphOf = await trendOf('03-05 00:10', [
    ['03-04 23:50', { trackTypeKey: 'FEED.BREAST', breastLeftBeginDt: at('03-04 23:50') }],
  ])
  expect(graphOf('FEED_BREAST_DURATION', 'D01').dayz.map(({ current }) => current.amount)).toEqual(['20m', '20m'])
})

test('equal volumes are the same, however they were split into bottles', async () => {
  const today = [50, 40, 30].map((value) => bottle('03-05 08:00', ml(value)))
  const { diff } = (await trendOf('03-05 12:00', [bottle('03-04 08:00', ml(120)), ...today]))(
    'FEED_BOTTLE_AMOUNT',
    'D01',
  )
  expect(diff).toMatchObject({ amountValue: 0, detail: 'Same mL compared to the same time yesterday' })
})

test('bottles of two units leave no negative rest', async () => {
  const mixed = bottle('03-05 08:00', {
    bottleTypeBreastMilk: true,
    bottleBreastMilkVolume: Decimal(2),
    bottleBreastMilkVolumeUnitKey: 'FLOZ',
    bottleTypeFormula: true,
    bottleFormulaVolume: Decimal(90),
    bottleFormulaVolumeUnitKey: 'ML',
  })
  const { variantz } = (await trendOf('03-05 12:00', [mixed, mixed]))('FEED_BOTTLE_AMOUNT', 'D01')
  expect(variantz.map(({ amount }) => plain(amount))).toEqual(['4 fl oz', '6.1 fl oz', '0 fl oz'])
})

test.each<[string, Entry[]]>([
  ['no record', []],
  ['one record', [diaper('03-05 00:00', 'mixed')]],
  [
    'records without amounts',
    (['FEED.BOTTLE', 'FEED.COMBO', 'PUMP', 'SLEEP', 'DIAPER', 'PARENT_DRINK'] as const).map((trackTypeKey) => [
      '03-05 00:00',
      { trackTypeKey },
    ]),
  ],
  ['sixty mixed diapers', range(60).map(() => diaper('03-04 09:00', 'mixed'))],
])('with %s, at midnight, every figure is a number and every column within its axis', async (_, entryz) => {
  const graphOf = await trendOf('03-05 00:00', entryz)
  for (const key of TrendType.allKeyz)
    for (const period of ['D01', 'D07', 'D14'] as const) {
      const graph = graphOf(key, period)
      const axis = toAxisInfo(graph, uiConfig.std)
      const text = JSON.stringify([graph, axis], (_, value) => (typeof value === 'number' ? String(value) : value))
      expect(text, key).not.toMatch(/NaN|Infinity|undefined/)
      expect(Math.max(0, ...graph.dayz.flatMap(toBarPartz).map(({ to }) => to)), key).toBeLessThan(axis.range)
    }
})

test.each([
  ['11:59', '0m', false],
  ['11:58', '1m', true],
])('naps that end at %s are %s shorter on average; an arrow: %s', async (end, amount, hasArrow) => {
  const napz = [
    sleep('03-04 08:00', '03-04 09:00'),
    sleep('03-05 08:00', '03-05 09:00'),
    sleep('03-05 11:00', `03-05 ${end}`),
  ]
  const { diff } = (await trendOf('03-05 13:00', napz))('SLEEP_PER_DURATION', 'D01')
  expect(diff).toMatchObject({ amount, detail: 'Shorter than yesterday', hasArrow })
})
