import { afterEach, expect, test, vi } from 'vitest'
import { diaper, KEYZ, keyz, openStore, pump, sleepUntil } from '~/model/familyModel/read/testStore'
import { TrackTrendModel } from './bucket'
import { TrendTimePeriod } from './timePeriod'

const today = new Date('2025-03-05T00:00')
afterEach(() => vi.unstubAllEnvs())

test('each of the last 28 days has what touches it, oldest first', async () => {
  const { store, save } = await openStore()
  const model = new TrackTrendModel(store, today, ...KEYZ)
  expect(
    (await model.get()).filter(({ firstDtz, trackInfoz }) => Object.keys(firstDtz).length + trackInfoz.length),
  ).toEqual([])

  await save('night', '2025-03-04T22:00', sleepUntil('2025-03-05T06:00'))
  await save('b', '08:00', diaper)
  await save('a', '08:00', diaper)
  await save('pump', '07:00', pump)
  await save('running', '10:00', { trackTypeKey: 'SLEEP' })
  await save('brother', '2025-01-01T10:00', { ...diaper, childKey: 'max' })
  const dayz = await model.get()
  const at = (i: number) => keyz(dayz[i]?.trackInfoz.map(({ track }) => track))
  expect([at(0), at(1), at(2)]).toEqual(['night pump a b running', 'night', ''])
  expect(dayz[0]?.trackInfoz[0]).toBe(dayz[1]?.trackInfoz[0])
  expect(dayz[27]?.firstDtz).toEqual({
    SLEEP: new Date('2025-03-04T22:00'),
    DIAPER: new Date('2025-03-05T08:00'),
    PUMP: new Date('2025-03-05T07:00'),
  })
  expect(dayz).toHaveLength(28)

  // over midnight, a record counts for both days but is one record
  const day = TrendTimePeriod.byKey.D01?.selectTrackz(dayz)
  expect([day?.current.size, day?.prev.size, day?.trackz.size]).toEqual([5, 1, 5])
  expect(TrendTimePeriod.byKey.D14?.selectTrackz(dayz)?.prevDayz.at(-1)).toBe(dayz[27])

  // one until midnight is none of the next day
  await save('evening', '2025-03-03T22:00', sleepUntil('2025-03-04T00:00'))
  await save('midnight', '2025-03-04T00:00', diaper)
  const again = await model.get()
  expect([1, 2].map((i) => keyz(again[i]?.trackInfoz.map(({ track }) => track)))).toEqual(['midnight night', 'evening'])

  // a sleep into the first day of the 28
  await save('edge', '2025-02-05T20:00', sleepUntil('2025-02-06T02:00'))
  expect(keyz((await model.get())[27]?.trackInfoz.map(({ track }) => track))).toBe('edge')
})

test('the first of the days begins at midnight, also on the day whose midnight the clocks skip', async () => {
  vi.stubEnv('TZ', 'Africa/Cairo')
  const { store, save } = await openStore()
  await save('night', '2026-03-28T00:30', diaper)
  const dayz = await new TrackTrendModel(store, new Date('2026-04-24T01:00'), ...KEYZ).get()
  expect(keyz(dayz[27]?.trackInfoz.map(({ track }) => track))).toBe('night')
})
