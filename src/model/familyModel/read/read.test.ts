/*
 * Runs the read models against a real store and checks what they give back. Before each test a
 * store is opened and the clock is set, so windows that depend on the present come out the same on
 * any day. Tests write records through `save`, which takes a bare time as one on 5 March 2025 and
 * gives a record to mia unless it names another profile. They then build a model with `KEYZ` and
 * compare its value, mostly as a string of record keys, so that order is checked along with
 * content.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { TrackForm } from '~/commons/types'
import { setClock } from '~/util/clock'
import { toDayIndex, toIsoDate } from '~/util/date'
import { Decimal } from '~/util/decimal'
import { dict } from '~/util/value'
import {
  ChildLastTrackzModel,
  ChildTrackInfoModel,
  getCurrentPregnancyWeek,
  getStartEndOfPregnancyWeek,
  LastFormulaNameModel,
  RecentFeedBottleVolumezModel,
  RecentFormulaNamezModel,
  RecentTrackSetValuezModel,
  TrackHistoryChunkModel,
  TrackHistoryLimitModel,
  TrackHistoryNotezModel,
  TrackHistoryPhotozModel,
  TrackInfoModel,
  TrackPregnancyWeekActivityModel,
  TrackPregnancyWeekModel,
  TrackSummaryDayModel,
  TrackSummaryModel,
  TrackzByChildAndTypeModel,
  TrackzChunkModel,
  trackSummaryMinDt,
} from '.'
import { commonVersion } from './lastTrack'
import { diaper, KEYZ, keyz, openStore, pump, sleepUntil } from './testStore'

/**
 * Both are undefined until `beforeEach` assigns them; the cast only lends them their types, so
 * they can't be used while tests are being registered.
 */
let { store, save } = {} as Awaited<ReturnType<typeof openStore>>
beforeEach(async () => {
  ;({ store, save } = await openStore())
  // Models that look back 90 days from here reach to 5 December 2024, so the records of October
  // 2024 below are too old for them.
  setClock(new Date('2025-03-05T20:00'))
})
afterEach(() => {
  setClock()
  // Some tests stub `TZ`; left in place, it would change how later tests read times that carry no
  // zone.
  vi.unstubAllEnvs()
})

const bottle = (fields: Partial<TrackForm>): TrackForm => ({ trackTypeKey: 'FEED.BOTTLE', ...fields })
const fever: TrackForm = { trackTypeKey: 'MEDICAL.MEDICINE', temperature: Decimal(39), temperatureUnitKey: 'C' }

/**
 * Registers one test per call. The night is passed in, so these cases don't depend on the app's
 * own default.
 */
const windowBegins = (now: string, begin: string, night = { begin: { hours: 19 }, end: { hours: 7 } }) =>
  test(`at ${now} the summary begins on ${begin}`, () => {
    expect(trackSummaryMinDt(new Date(`2025-03-05T${now}`), night)).toEqual(new Date(`2025-03-${begin}`))
  })
// 20:00 is past the later change at 19:00, so the window begins at midnight of the same day.
windowBegins('20:00', '05T00:00')
// 05:00 lies before the earlier change at 07:00, and that change is moved back a day.
windowBegins('05:00', '04T07:00')
// Noon lies between 07:00 and 19:00, so the later change is taken, a day back.
windowBegins('12:00', '04T19:00')
// With begin and end equal there is nothing between the two changes: from 09:00 on it is midnight,
// before that it is 09:00 of the day before.
windowBegins('12:00', '05T00:00', { begin: { hours: 9 }, end: { hours: 9 } })
windowBegins('08:00', '04T09:00', { begin: { hours: 9 }, end: { hours: 9 } })

test('the summary has the records of the window, and the latest of each type however old', async () => {
  await save('d1', '10:00', diaper)
  await save('d2', '10:00', diaper)
  await save('yesterday', '2025-03-04T12:00', diaper)
  // Begins before the window but ends inside it, so it must be listed under SLEEP; the query
  // reaches back beyond the window to find such records.
  await save('night', '2025-03-04T22:00', sleepUntil('2025-03-05T05:00'))
  await save('pump', '11:00', pump)
  await save('temperature', '2024-01-01T10:00', fever)
  await save('weighed', '2024-02-01T10:00', { trackTypeKey: 'GROW', weight: Decimal(10), weightUnitKey: 'LB' })
  await save('measured', '2024-05-01T10:00', { trackTypeKey: 'GROW', height: Decimal(30), heightUnitKey: 'IN' })
  await save('brother', '12:00', { ...diaper, childKey: 'max' })
  const summary = await new TrackSummaryDayModel(store, ...KEYZ).get()
  expect(keyz(summary.DIAPER?.trackz)).toBe('d2 d1')
  expect(summary.DIAPER?.DIAPER).toMatchObject({ last: { key: 'd2' }, prevLast: { key: 'yesterday' } })
  expect(keyz(summary.SLEEP?.trackz)).toBe('night')
  expect(keyz(summary.PUMP?.trackz)).toBe('pump')
  // Nothing of this type lies in the window, so the list is empty and the one old record serves as
  // both `last` and `prevLast`.
  expect(summary.MEDICAL).toMatchObject({
    trackz: [],
    'MEDICAL.MEDICINE': { last: { key: 'temperature' }, prevLast: { key: 'temperature' } },
  })
  // Each measure is looked up by itself. The newer record has no weight, so the weight still comes
  // from the older one, and a measure never entered gives null.
  expect(summary.GROW).toMatchObject({
    weight: { last: { key: 'weighed' } },
    height: { last: { key: 'measured' } },
    headSize: { last: null },
  })
  expect(summary.FEED).toBeUndefined()
  // Of weight (February) and height (May), the record with the later begin wins, whatever the
  // order of the names.
  expect(TrackSummaryModel.getFirstTrack(summary, 'GROW', ['weight', 'height'])?.key).toBe('measured')
  expect(TrackSummaryModel.getFirstTrack(summary, 'FEED', ['FEED.BOTTLE'])).toBeUndefined()
})

test('the latest of each type and group, unchanged ones as the same objects', async () => {
  await save('old', '2020-01-01T10:00', { trackTypeKey: 'FEED.BREAST', breastLeftDuration: 60_000 })
  await save('new', '10:00', bottle({ bottleVolume: Decimal(4), bottleVolumeUnitKey: 'OZ' }))
  // from before there were feed types
  await save('legacy', '09:00', { type: 'FEED', breastLeftDuration: 60_000 })
  await save('pump', '08:00', pump)
  const model = new ChildLastTrackzModel(store, ...KEYZ)
  const before = await model.get()
  // The record without a `trackTypeKey` counts as FEED.BREAST and, being newer, displaces the one
  // of 2020. The group key FEED holds the latest across its types, here the bottle of 10:00.
  expect(before).toMatchObject({
    FEED: { key: 'new' },
    'FEED.BOTTLE': { key: 'new' },
    'FEED.BREAST': { key: 'legacy' },
    PUMP: { key: 'pump' },
  })
  expect(before).toMatchObject({ familyKey: 'F', versionInfo: null, prevSyncKey: null })
  await save('new', '10:30', bottle({ bottleVolume: Decimal(5), bottleVolumeUnitKey: 'OZ' }))
  const after = await model.get()
  // `toBe` compares identity: a record that didn't change must stay the same object across reads,
  // while the one saved again under its key must not.
  expect(after.PUMP).toBe(before.PUMP)
  expect(after.FEED).not.toBe(before.FEED)
})

test('profiles agree on the watch, or it is unknown', () => {
  const of = (deviceKey: string, version: number) => ({ deviceKey, version })
  expect(commonVersion([null, of('a', 2), of('a', 5), of('a', 3)])).toEqual(of('a', 5))
  expect(commonVersion([of('a', 2), of('b', 5)])).toBeNull()
  // A null after a known version makes the result null, although the leading null in the first
  // list did not.
  expect(commonVersion([of('a', 2), null])).toBeNull()
  expect(commonVersion([])).toBeNull()
})

test('14 days of history, with what reaches into them', async () => {
  const first = TrackHistoryChunkModel.toChunkDayIndex(toDayIndex(new Date('2025-03-05')))
  const midnight = new Date(first * 86_400_000).toISOString()
  const around = (hours: number) => new Date(first * 86_400_000 + hours * 3_600_000).toISOString()
  await save('before', around(-1), diaper)
  // Runs from three hours before the chunk to four hours after its start, so it belongs to both
  // chunks.
  await save('into', around(-3), sleepUntil(around(4)))
  await save('first', midnight, diaper)
  await save('pump', around(1), pump)
  await save('picture', around(2), { trackTypeKey: 'ALBUM' })
  await save('brother', around(2), { ...diaper, childKey: 'max' })
  await save('last', around(14 * 24 - 1), diaper)
  await save('after', around(14 * 24), diaper)
  const chunk = (day: number) => new TrackHistoryChunkModel(store, day, ...KEYZ).get()
  // Any day of a chunk finds the whole chunk: `first + 13` is its last day and `first + 14`
  // already the next one. The album record and the sibling's are left out.
  expect(keyz(await chunk(first + 13))).toBe('last pump first into')
  expect(keyz(await chunk(first + 14))).toBe('after')
  expect(keyz(await chunk(first - 1))).toBe('before into')
  // This list is wider than the history: it keeps the album record and also `before`, which began
  // an hour ahead of the chunk.
  expect(keyz(await new TrackzChunkModel(store, first, ...KEYZ).get())).toBe('last picture pump first before into')
  // Chunks start at multiples of 14 and the upper bound is exclusive, so day 27 lies in 14 up to
  // 28.
  expect(TrackHistoryChunkModel.toChunkMinMaxDayIndex(27)).toEqual({ minDi: 14, maxDi: 28 })
})

test('lists of notes, photos and types; counts; the first record', async () => {
  expect(await new TrackHistoryLimitModel(store, 'F', 'anna').get()).toBeNull()
  expect(await new TrackInfoModel(store, 'F', 'anna').get()).toEqual({ count: 0, beginDt: null })
  const photo = (name: string) => ({ ...diaper, photo: { uri: `kuvi.photo.track:F/${name}.jpg` } })
  await save('p1', '10:00', photo('a'))
  await save('p2', '09:00', photo('b'))
  // Saving under the same key replaces the record, so p1 loses its photo and leaves the photo
  // list, and it counts once below.
  await save('p1', '10:00', diaper)
  // The photo's path names family G, not F, which keeps this record out of the photo list.
  await save('stranger', '08:00', { ...diaper, photo: { uri: 'kuvi.photo.track:G/c.jpg' } })
  await save('note', '07:00', { ...pump, note: 'Early' })
  await save('medicine', '06:00', { trackTypeKey: 'MEDICAL.MEDICINE', medicinez: { Syrup: {} } })
  await save('fever', '06:30', fever)
  await save('brother', '05:00', { ...diaper, childKey: 'max' })
  expect(keyz(await new TrackHistoryPhotozModel(store, ...KEYZ).get())).toBe('p2')
  expect(keyz(await new TrackHistoryNotezModel(store, ...KEYZ).get())).toBe('note')
  expect(keyz(await new TrackzByChildAndTypeModel(store, 'MEDICAL.MEDICINE', ...KEYZ).get())).toBe('fever medicine')
  expect((await new TrackHistoryLimitModel(store, 'F', 'anna').get())?.key).toBe('brother')
  expect((await new TrackInfoModel(store, 'F', 'anna').get()).count).toBe(7)
  // The five are p1, p2, stranger, medicine and fever. The pumping belongs to the whole family and
  // the brother's to max, so the first begin is the medicine's at 06:00, not 05:00.
  expect(await new ChildTrackInfoModel(store, ...KEYZ).get()).toEqual({
    count: 5,
    beginDt: new Date('2025-03-05T06:00'),
  })
})

test('a vaccination from another time zone stands on its day in a list, also after a journey', async () => {
  vi.stubEnv('TZ', 'America/Chicago')
  const note = 'Slept well'
  // Midnight in Berlin is 17:00 on 4 March in Chicago. Sorted and shown by the bare instant, it
  // would come before `evening` and on the wrong day.
  await save('vaccine', '2025-03-05T00:00+01:00', {
    trackTypeKey: 'MEDICAL.VACCINE',
    tz: 'Europe/Berlin',
    note,
  })
  await save('evening', '2025-03-04T20:00-06:00', { ...diaper, note })
  await save('morning', '2025-03-05T08:00-06:00', { ...diaper, note })
  const model = new TrackHistoryNotezModel(store, ...KEYZ)
  const dayz = async () => (await model.get()).map(({ key, beginDt }) => `${key} ${toIsoDate(beginDt)}`)
  expect(await dayz()).toEqual(['evening 2025-03-04', 'vaccine 2025-03-05', 'morning 2025-03-05'])
  // The same model is asked again, so the days have to follow the zone in force at the time of
  // reading.
  vi.stubEnv('TZ', 'America/Los_Angeles')
  expect(await dayz()).toEqual(['evening 2025-03-04', 'vaccine 2025-03-05', 'morning 2025-03-05'])
})

test('each recent volume comes from the latest bottle that has one', async () => {
  await save(
    'milk',
    '2024-01-01T10:00',
    bottle({ bottleTypeBreastMilk: true, bottleBreastMilkVolume: Decimal(2), bottleBreastMilkVolumeUnitKey: 'OZ' }),
  )
  await save('total', '08:00', bottle({ bottleVolume: Decimal(3), bottleVolumeUnitKey: 'OZ' }))
  await save(
    'formula',
    '09:00',
    bottle({ bottleTypeFormula: true, bottleFormulaVolume: Decimal(120), bottleFormulaVolumeUnitKey: 'ML' }),
  )
  const recent = await new RecentFeedBottleVolumezModel(store, ...KEYZ).get()
  // Volumes are applied oldest first, and a part also fills the total: 2 OZ, then 3 OZ, then 120
  // ML remain as the total. The milk of 2024 still counts, as this model has no age limit.
  expect(Object.values(recent).map(String)).toEqual(['120', 'ML', '2', 'OZ', '120', 'ML'])
})

test('the brand that a baby got last is no sibling’s, and not one of long ago', async () => {
  // The key is spread only when given; an explicit undefined would overwrite the 'mia' that `save`
  // puts in.
  const branded = (formulaName: string, childKey?: string) =>
    bottle({ bottleTypeFormula: true, formulaName, ...(childKey && { childKey }) })
  const brandOf = (childKey: string) => new LastFormulaNameModel(store, childKey, 'F', 'anna').get()
  await save('first', '07:00', branded('Plain'))
  await save('combined', '08:00', { ...branded('Soft'), trackTypeKey: 'FEED.COMBO' })
  await save('unnamed', '09:00', bottle({ bottleTypeFormula: true }))
  await save('long ago', '2024-10-01T10:00', branded('Old', 'max'))
  // The newer bottle has no name and is passed over, so the combined feed of 08:00 decides. The
  // only brand of max is older than 90 days.
  expect([await brandOf('mia'), await brandOf('max')]).toEqual(['Soft', null])
  await save('sibling', '10:00', branded('Rich', 'max'))
  expect([await brandOf('mia'), await brandOf('max')]).toEqual(['Soft', 'Rich'])
})

test('values used lately by any profile, with what was kept beside them last', async () => {
  // The food is called 'constructor' because looking that up in a plain object finds an inherited
  // function instead of nothing.
  const meal = (foodCategoryKey: string): TrackForm => ({
    trackTypeKey: 'FEED.SOLID',
    foodz: dict([['constructor', { foodCategoryKey }]]),
  })
  for (const hour of ['07', '08', '09']) await save(`fruit${hour}`, `${hour}:00`, meal('FRUIT'))
  await save('other', '10:00', { ...meal('VEGETABLE'), childKey: 'max' })
  await save('long ago', '2024-10-01T10:00', { trackTypeKey: 'FEED.SOLID', foodz: { Pear: {} } })
  // Still expected after 15 years, so the duration of this set must reach far beyond the usual 90
  // days; a negative duration means no limit.
  await save('vaccine', '2010-01-01T10:00', { trackTypeKey: 'MEDICAL.VACCINE', vaccinez: { Flu: {} } })
  await save('formula', '09:00', bottle({ bottleTypeFormula: true, formulaName: 'Plain' }))
  await save('combo', '09:00', { trackTypeKey: 'FEED.COMBO', bottleTypeFormula: true, formulaName: 'Combo' })
  const recent = (setKey: string) => new RecentTrackSetValuezModel(store, setKey, 'F', 'anna').get()
  // `count` is the number of different extras, not of meals: three times FRUIT and once VEGETABLE
  // make 2. Rows come oldest first, so the extra used last wins.
  expect(Object.entries(await recent('FEED.SOLID:foodz'))).toEqual([
    ['constructor', { foodCategoryKey: 'VEGETABLE', count: 2, lastDt: new Date('2025-03-05T10:00') }],
  ])
  expect(Object.keys(await recent('MEDICAL.VACCINE:vaccinez'))).toEqual(['Flu'])
  // Only FEED.BOTTLE is read here, so the name from the combined feed is missing, unlike in
  // `LastFormulaNameModel`.
  expect(Object.entries(await new RecentFormulaNamezModel(store, 'F', 'anna').get())).toEqual([
    ['Plain', { lastDt: new Date('2025-03-05T09:00') }],
  ])
  // The key is checked in the constructor, so the error is thrown at once and not by `get`.
  expect(() => new RecentTrackSetValuezModel(store, 'X', 'F', 'anna')).toThrow("invalid trackSetTypeKey 'X'")
})

test('the weeks of a pregnancy', async () => {
  const due = new Date('2025-10-10T15:00')
  expect(getStartEndOfPregnancyWeek(due, 0)).toEqual([
    new Date('2025-01-03T00:00'),
    new Date('2025-01-09T23:59:59.999'),
  ])
  // The day before the start is -1 / 7, which rounds down to week -1 and not to 0. The due date is
  // day 280, hence week 40, and its time of day plays no part.
  expect(
    ['2025-01-02T23:00', '2025-01-03', '2025-10-10'].map((day) => getCurrentPregnancyWeek(due, new Date(day))),
  ).toEqual([-1, 0, 40])
  const mood = { trackTypeKey: 'PREGNANCY_MOOD' } as const
  await save('early', '2025-01-02T23:00', mood)
  await save('first', '2025-01-03T00:00', mood)
  await save('last', '2025-01-09T23:00', mood)
  await save('appointment', '2025-01-05T10:00', { trackTypeKey: 'PREGNANCY_APPOINTMENT' })
  await save('week 2', '2025-01-17T00:00', mood)
  expect(keyz(await new TrackPregnancyWeekModel(store, ...KEYZ, due, 0).get())).toBe('last first')
  // Weeks without records are dropped, as week 1 is here. 17 January is day 14, so it opens week
  // 2; `early` lies before week 0 and the appointment isn't counted.
  expect(await new TrackPregnancyWeekActivityModel(store, ...KEYZ, due).get()).toEqual([
    { weekNum: 0, trackCount: 2 },
    { weekNum: 2, trackCount: 1 },
  ])
})

test('a week begins at midnight, also where the clocks skipped that of the first day', async () => {
  vi.stubEnv('TZ', 'Africa/Cairo')
  // 280 days earlier is 24 April 2026, when clocks in Cairo went from midnight straight to 01:00.
  // Week 6 begins 42 days later, on 5 June; counted in hours from 01:00 it would begin at 01:00,
  // and the record of 00:30 would fall into week 5.
  const due = new Date('2027-01-29T00:00')
  await save('night', '2026-06-05T00:30', { trackTypeKey: 'PREGNANCY_MOOD' })
  const week = (weekNum: number) => new TrackPregnancyWeekModel(store, ...KEYZ, due, weekNum).get()
  expect([keyz(await week(5)), keyz(await week(6))]).toEqual(['', 'night'])
})
