import { afterEach, expect, test, vi } from 'vitest'
import { beginOfMinute } from './date'
import { atTimeOfDay } from './timeZone'

afterEach(() => vi.unstubAllEnvs())

test.each([
  ['the same day', 'Asia/Kolkata', '2027-03-13T19:00Z', '09:00', 0, '2027-03-14T09:00+05:30'],
  ['the day before', 'Pacific/Kiritimati', '2027-03-13T11:00Z', '19:00', -1, '2027-03-13T19:00+14:00'],
  ['across the spring change', 'America/New_York', '2027-03-13T14:00Z', '09:00', 1, '2027-03-14T09:00-04:00'],
  ['a time that is skipped', 'America/New_York', '2027-03-13T14:00Z', '02:30', 1, '2027-03-14T03:30-04:00'],
  ['a time that comes twice', 'Europe/Zurich', '2027-10-31T12:00Z', '02:30', 0, '2027-10-31T02:30+02:00'],
  ['after the autumn change', 'Europe/Zurich', '2027-10-30T12:00Z', '03:00', 1, '2027-10-31T03:00+01:00'],
  ['UTC', 'UTC', '2027-03-13T23:59Z', '00:00', 1, '2027-03-14T00:00Z'],
])('%s, on a server and on the device', (_, zone, dt, time, days, expected) => {
  const [hours, minutes] = time.split(':').map(Number)
  expect(atTimeOfDay(new Date(dt), { hours, minutes }, days, zone)).toEqual(new Date(expected))
  vi.stubEnv('TZ', zone)
  expect(atTimeOfDay(new Date(dt), { hours, minutes }, days)).toEqual(new Date(expected))
})

test('a minute of the hour that comes twice stays in its own', () => {
  vi.stubEnv('TZ', 'Europe/Zurich')
  expect(beginOfMinute(new Date('2027-10-31T02:30:40+01:00'))).toEqual(new Date('2027-10-31T02:30+01:00'))
})
