/** Nine days of one family, and what each trend must say of them. The answers were worked out by hand. */
import { expect, test, vi } from 'vitest'
import type { TrackForm } from '~/commons/types'
import { uiConfig } from '~/ui/uiConfig'
import { MINUTE } from '~/util/date'
import { Decimal } from '~/util/decimal'
import type { GraphItem } from '../sum/types'
import { at, diaper, type Entry, plain, sleep, trendOf } from '../testing/trendOf'
import { toTrendSectionz } from './TrendGroup'
import { TrendType } from './TrendType'

// March 30 has 23 hours there: 2 o'clock is 3 o'clock
vi.stubEnv('TZ', 'Europe/Berlin')

/**
 * The unit goes into a second field named after the first: bottleVolume with 100 and ML gives
 * bottleVolume and bottleVolumeUnitKey.
 */
const amount = (field: string, value: number, unit: string) => ({ [field]: Decimal(value), [`${field}UnitKey`]: unit })
/**
 * Takes minutes and gives whole milliseconds, so 10 + 1/3 becomes 620000. Both sides are set even
 * where one is 0.
 */
const sides = (left: number, right = 0) => ({
  breastLeftDuration: Math.round(left * MINUTE),
  breastRightDuration: Math.round(right * MINUTE),
})
/**
 * Sets the flag of the kind as well as its volume. The bottle of March 25 has neither kind's flag,
 * only a bottleVolume, and so is the unspecified one.
 */
const milk = (value: number, unit: string) => ({
  bottleTypeBreastMilk: true,
  ...amount('bottleBreastMilkVolume', value, unit),
})
/**
 * The same for formula. Volumes can be in different units within one day, as on April 1 with 4 fl
 * oz of milk and 120 mL of formula.
 */
const formula = (value: number, unit: string) => ({
  bottleTypeFormula: true,
  ...amount('bottleFormulaVolume', value, unit),
})
/**
 * All minutes go to the left side. The fields come last, so they add volumes or a running timer
 * and could also replace the duration.
 */
const pump = (minutes: number, fields: Partial<TrackForm>): TrackForm => ({
  trackTypeKey: 'PUMP',
  breastLeftDuration: minutes * MINUTE,
  ...fields,
})
/**
 * One volume for the two breasts together, which says nothing of left or right. It counts in the
 * total of PUMP_AMOUNT but in neither side of its legend.
 */
const both = (value: number, unit: string) => ({ breastBoth: true, ...amount('breastBothVolume', value, unit) })
/**
 * A volume for each side. Only these fill the legend: 50 and 60 mL on the left make 110 in the 7
 * days, and divided by 6 1/2 that is 17 mL.
 */
const each = (left: number, right: number) => ({
  ...amount('breastLeftVolume', left, 'ML'),
  ...amount('breastRightVolume', right, 'ML'),
})
/**
 * Takes glasses as well as mL, so the table can expect glasses for 7 days and mL for 14, where the
 * 500 mL of March 24 come in.
 */
const drink = (value: number, unit: string): TrackForm => ({
  trackTypeKey: 'PARENT_DRINK',
  ...amount('drinkVolume', value, unit),
})
/**
 * Only the end is given here; the begin is the time of the entry, on the evening before.
 */
const parentSleep = (end: string): TrackForm => ({ trackTypeKey: 'PARENT_SLEEP', endDt: at(end) })

/** Nothing before March 24, no feed, pumping or sleep before the 25th, and nothing from March 26 to 28. */
const entryz: Entry[] = [
  diaper('03-24 09:00'),
  diaper('03-25 22:00', 'dirty'),
  diaper('03-29 10:00'),
  diaper('03-30 03:30', 'mixed'),
  diaper('03-31 06:00'),
  diaper('03-31 11:00', 'dirty'),
  diaper('03-31 19:00', 'dry'),
  diaper('04-01 02:00'),
  diaper('04-01 07:00', 'mixed'),
  diaper('04-01 11:00'),

  ['03-25 08:00', { trackTypeKey: 'FEED.BOTTLE', ...amount('bottleVolume', 100, 'ML') }],
  ['03-25 12:00', { trackTypeKey: 'FEED.BREAST', ...sides(10) }],
  ['03-30 01:00', { trackTypeKey: 'FEED.BREAST', ...sides(10, 5) }],
  // three hours later
  ['03-30 05:00', { trackTypeKey: 'FEED.BOTTLE', ...formula(90, 'ML') }],
  ['03-31 08:00', { trackTypeKey: 'FEED.COMBO', ...sides(6, 4), ...milk(60, 'ML') }],
  ['03-31 12:30', { trackTypeKey: 'FEED.SOLID' }],
  // 20 minutes, not 21: each side is rounded by itself
  ['03-31 20:00', { trackTypeKey: 'FEED.BREAST', ...sides(10 + 1 / 3, 10 + 1 / 3) }],
  ['04-01 06:00', { trackTypeKey: 'FEED.BOTTLE', ...milk(4, 'FLOZ') }],
  ['04-01 09:00', { trackTypeKey: 'FEED.BOTTLE', ...formula(120, 'ML') }],
  ['04-01 11:48', { trackTypeKey: 'FEED.BREAST', ...sides(5), breastRightBeginDt: at('04-01 11:53') }],

  ['03-25 10:00', pump(20, both(4, 'FLOZ'))],
  // only the half before midnight counts
  ['03-30 23:30', pump(60, each(50, 70))],
  ['03-31 11:50', pump(25, both(140, 'ML'))],
  ['04-01 08:00', pump(15, each(60, 40))],
  ['04-01 11:50', pump(0, { breastLeftBeginDt: at('04-01 11:50') })],

  sleep('03-25 13:00', '03-25 14:00'),
  // eleven hours
  sleep('03-29 20:00', '03-30 08:00'),
  sleep('03-30 12:00', '03-30 14:00'),
  sleep('03-31 08:00', '03-31 10:00'),
  sleep('03-31 11:00', '03-31 13:00'),
  sleep('03-31 18:00', '04-01 02:00'),
  sleep('04-01 02:30', '04-01 06:30'),
  sleep('04-01 09:00', '04-01 09:45'),
  sleep('04-01 11:30'),

  ['03-24 10:00', drink(500, 'ML')],
  ['03-31 09:00', drink(1, 'GLASS')],
  ['03-31 15:00', drink(2, 'GLASS')],
  ['04-01 08:00', drink(2, 'GLASS')],
  ['03-29 23:00', parentSleep('03-30 06:00')],
  ['03-30 22:00', parentSleep('03-31 05:00')],
  ['03-31 23:00', parentSleep('04-01 06:30')],
]
/**
 * The records are saved and read once for the whole file, and the tests only ask for graphs. At
 * noon the sleep of 11:30, the breastfeed of 11:48 and the pumping of 11:50 are still running, so
 * they count up to 12:00: 30, 12 and 10 minutes.
 */
const graphOf = await trendOf('04-01 12:00', entryz)

/**
 * At noon on April 1, a total of 7 days is divided by 6 1/2 (daytime: 6 5/12, night: 6 7/12), one of 14 days by 1 more, and
 * the week before by 1; of diapers and drinks, which began a day earlier, by 2 more and by 2. The parent's sleeps, of which the
 * first is that of March 29, are divided by 3 1/2. Columns: today, yesterday (a total: until noon), 7 days, the 7 before, 14 days; then the single days
 * March 31, 30, 29 and 25.
 */
const answerz = {
  FEED_COUNT: [
    '3 sessions | 1 session | 1.4 sessions per day | 2 sessions per day | 1.2 sessions per day',
    '3 sessions | 2 sessions | 0 sessions | 2 sessions',
  ],
  FEED_BREAST_DURATION: ['12m | 10m | 9m per day | 10m per day | 8m per day', '30m | 15m | 0m | 10m'],
  FEED_BREAST_DURATION_DAY: ['12m | 10m | 4m per day | 10m per day | 4m per day', '10m | 0m | 0m | 10m'],
  FEED_BREAST_DURATION_NIGHT: ['0m | 0m | 5m per day | 0m per day | 5m per day', '20m | 15m | 0m | 0m'],
  FEED_BREAST_PER_DURATION: [
    '12m average | 15m average | 14m average | 10m average | 13m average',
    '15m | 15m | – | 10m',
  ],
  FEED_BOTTLE_AMOUNT: [
    '8.1 fl oz | 2 fl oz | 2 fl oz per day | 3.4 fl oz per day | 2.2 fl oz per day',
    '2 fl oz | 3 fl oz | 0 fl oz | 3.4 fl oz',
  ],
  FEED_BOTTLE_PER_AMOUNT: [
    '4 fl oz average | 2 fl oz average | 3.3 fl oz average | 3.4 fl oz average | 3.3 fl oz average',
    '2 fl oz | 3 fl oz | – | 3.4 fl oz',
  ],
  FEED_PER_GAP_DURATION: [
    '2h 54m average | 6h average | 4h 9m average | 4h average | 4h 8m average',
    '6h | 3h | – | 4h',
  ],
  PUMP_COUNT: [
    '2 sessions | 1 session | 0.6 sessions per day | 1 session per day | 0.7 sessions per day',
    '1 session | 1 session | 0 sessions | 1 session',
  ],
  PUMP_AMOUNT: [
    '100 mL | 140 mL | 55 mL per day | 118 mL per day | 2.2 fl oz per day',
    '140 mL | 120 mL | 0 mL | 118 mL',
  ],
  PUMP_DURATION: ['25m | 10m | 12m per day | 20m per day | 13m per day', '25m | 30m | 0m | 20m'],
  DIAPER_COUNT: [
    '3 diapers | 2 diapers | 1.3 diapers per day | 1 diaper per day | 1.1 diapers per day',
    '3 diapers | 1 diaper | 1 diaper | 1 diaper',
  ],
  DIAPER_COUNT_DAY: [
    '2 diapers | 1 diaper | 0.7 diapers per day | 0.5 diapers per day | 0.6 diapers per day',
    '1 diaper | 0 diapers | 1 diaper | 0 diapers',
  ],
  DIAPER_COUNT_NIGHT: [
    '1 diaper | 1 diaper | 0.7 diapers per day | 0.5 diapers per day | 0.5 diapers per day',
    '2 diapers | 1 diaper | 0 diapers | 1 diaper',
  ],
  SLEEP_DURATION: ['7h 15m | 3h | 4h 39m per day | 1h per day | 4h 10m per day', '10h | 9h | 4h | 1h'],
  SLEEP_DURATION_DAY: ['1h 15m | 3h | 1h 26m per day | 1h per day | 1h 22m per day', '5h | 3h | 0m | 1h'],
  SLEEP_DURATION_NIGHT: ['6h | 0m | 3h 11m per day | 0m per day | 2h 46m per day', '5h | 6h | 4h | 0m'],
  SLEEP_MAX_DURATION: ['8h | 2h | 7h average | 1h average | 5h 30m average', '2h | 11h | – | 1h'],
  SLEEP_COUNT_DAY: [
    '2 naps | 2 naps | 0.8 naps per day | 1 nap per day | 0.8 naps per day',
    '2 naps | 1 nap | 0 naps | 1 nap',
  ],
  SLEEP_PER_DURATION: ['37m average | 2h average | 1h 27m average | 1h average | 1h 22m average', '2h | 2h | – | 1h'],
  SLEEP_PER_GAP_DURATION_DAY: ['2h 7m average | 3h average | 2h 51m average | – | 2h 51m average', '3h | 4h | – | –'],
  PARENT_SLEEP_DURATION: ['6h 30m | 5h | 5h 51m per day | 0m per day | 5h 51m per day', '6h | 7h | 1h | 0m'],
  PARENT_DRINK_AMOUNT: [
    '2 glasses | 1 glass | 0.8 glasses per day | 1.1 glasses per day | 198 mL per day',
    '3 glasses | 0 glasses | 0 glasses | 0 glasses',
  ],
}

// Runs once per trend, with the key as the name of the test. The first string holds the five
// periods, the second the four single days.
test.each(Object.entries(answerz))('%s', (key, [periodz, dayz]) => {
  const [day, week, fortnight] = [graphOf(key, 'D01'), graphOf(key, 'D07'), graphOf(key, 'D14')]
  // The order is that of the columns in the table. The 14 days are checked without the 14 before
  // them, for which there are no records.
  const amountz = [day.current, day.prev, week.current, week.prev, fortnight.current]
  // The label is what follows the amount, such as "per day" or "average"; without one, trim takes
  // away the space left over. A missing item would read as "undefined" and fail the comparison.
  expect(plain(amountz.map((info) => `${info?.amount} ${info?.amountTypeLabel ?? ''}`.trim()).join(' | '))).toBe(
    periodz,
  )
  // The days count back from today at 0, so 1, 2, 3 and 7 are March 31, 30, 29 and 25. The last
  // lies in the week before, which means that the graph of 7 days must hold the days of both
  // weeks.
  expect(plain([1, 2, 3, 7].map((back) => week.dayz[back]?.current.amount).join(' | '))).toBe(dayz)
  // March 28
  expect(week.dayz[4]?.current.amountValue).toBe(0)
})

// The comparison of keys heeds their order, so answerz has to list the trends as the catalogue
// does: feed, pump, diaper, sleep, parent. A trend added without answers fails here.
test('those are all trends, in their order, and each has a picture', () => {
  expect(TrendType.allKeyz).toEqual(Object.keys(answerz))
  // Collects the types of which at least one picture lacks an svg. Comparing the list with an
  // empty one makes a failure show which they are.
  const blank = TrendType.all.filter((type) => type.getImageProps(uiConfig.std).some(({ source }) => !source.svg))
  expect(blank).toEqual([])
})

// Each amount is divided by 6 1/2 and rounded by itself. The 3 breastfeeds, 3 bottles, 1 solid and
// 1 combo give 0.5, 0.5, 0.2 and 0.2, which add up to the 1.4 sessions in the table. For diapers
// the legend exceeds the 1.3 of the total, because the two mixed ones are in Dirty (3 diapers) and
// in Wet (6). Sleep has no variants and so no legend.
test.each([
  ['FEED_COUNT', 'Breastfeed 0.5, Bottle Feed 0.5, Solids 0.2, Combo Feed 0.2'],
  ['FEED_BREAST_DURATION', 'Left 5m, Right 4m'],
  ['FEED_BOTTLE_AMOUNT', 'Breast Milk 0.9 fl oz, Formula 1.1 fl oz, Unspecified 0 fl oz'],
  ['PUMP_AMOUNT', 'Left 17 mL, Right 17 mL'],
  ['DIAPER_COUNT', 'Dirty 0.5, Wet 0.9, Dry 0.2'],
  ['SLEEP_DURATION', ''],
])('the legend of %s over 7 days', (key, legend) => {
  // Hidden variants have no entry in the legend, such as the mixed diaper, which Dirty and Wet
  // already count.
  const shown = graphOf(key, 'D07').variantz.filter(({ hidden }) => !hidden)
  expect(plain(shown.map(({ amount, label }) => `${label} ${amount}`).join(', '))).toBe(legend)
})

/**
 * The amount of the change has no sign; its direction is in the detail alone. A missing detail is
 * printed as "undefined", which one case below expects.
 */
const change = (item: GraphItem | undefined) => plain(`${item?.diff?.amountLabeled}: ${item?.diff?.detail}`)

// The differences follow from the table: 100 mL of today against 140 until noon yesterday is 40 mL
// fewer. One night diaper against one is "Same", while 0m against 0m gives no detail at all. The
// longest sleep is compared with the whole of yesterday, 8h against 2h, and so its text doesn't
// speak of the same time.
test.each([
  ['DIAPER_COUNT', 'D07', '0.3 diapers: More diapers than the previous 7 days'],
  ['DIAPER_COUNT_NIGHT', 'D01', '0 diapers: Same diapers compared to the same time yesterday'],
  ['PUMP_AMOUNT', 'D01', '40 mL: Fewer mL compared to the same time yesterday'],
  ['PARENT_DRINK_AMOUNT', 'D01', '1 glass: More glasses compared to the same time yesterday'],
  ['SLEEP_DURATION', 'D01', '4h 15m: Compared to the same time yesterday'],
  ['FEED_BREAST_DURATION_NIGHT', 'D01', '0m: undefined'],
  ['SLEEP_MAX_DURATION', 'D01', '6h: Longer than yesterday'],
  ['FEED_BREAST_DURATION_DAY', 'D07', '6m: Shorter than the previous 7 days'],
] as const)('the change of %s over %s', (key, period, text) => expect(change(graphOf(key, period))).toBe(text))

// March 31 has 3 diapers against 1.3 per day, which leaves 1.7. March 25 has 1 and is held against
// the 1 per day of its own week; against the current week it would differ by 0.3.
test('a single day is held against the average of its own period', () => {
  const { dayz } = graphOf('DIAPER_COUNT', 'D07')
  expect(change(dayz[1])).toBe('1.7 diapers: More diapers than the 7 day average')
  expect(change(dayz[7])).toBe('0 diapers: Same diapers as the 7 day average')
})

// SLEEP comes before FEED because the user's order wins over that of the catalogue. GROW has no
// trends and gives no section. Of the feed trends, those tied to the group FEED and those tied to
// FEED.BOTTLE appear, but none for the breast, as FEED.BREAST isn't among the types.
test('the sections follow what is switched on, in its order', () => {
  const sectionz = toTrendSectionz({
    trackGroupKeyz: ['SLEEP', 'GROW', 'FEED'],
    trackTypeKeyz: ['SLEEP', 'GROW', 'FEED.BOTTLE'],
  })
  expect(sectionz.map(({ key }) => key)).toEqual(['SLEEP', 'FEED'])
  expect(sectionz[1]?.typez.map(({ key }) => key)).toEqual([
    'FEED_COUNT',
    'FEED_BOTTLE_AMOUNT',
    'FEED_BOTTLE_PER_AMOUNT',
    'FEED_PER_GAP_DURATION',
  ])
  // With nothing but GROW switched on, no section is left, not even an empty one.
  expect(toTrendSectionz({ trackGroupKeyz: ['GROW'], trackTypeKeyz: ['GROW'] })).toEqual([])
})
