/** A day that was entered in one time zone and is read in another. */
import { afterEach, describe, expect, test, vi } from 'vitest'
import { beginOfDay, isEqualDt, toIsoDate } from '~/util/date'
import { fromDbObj, toDbObj } from './dispatch'
import { allTrackTypeKeyz, isDatedByDay } from './keyz'
import type { Track, TrackDbObj } from './types'

afterEach(() => vi.unstubAllEnvs())

const stored = (beginDt: string, tz: string | undefined, type = 'MEDICAL.VACCINE') => {
  const ms = Date.parse(beginDt)
  return { type, beginDt: ms, ord: -ms, tz, note: 'brave' }
}
const read = (record: TrackDbObj) => fromDbObj(record, 'k') as Track
const begin = (track: Track) => {
  const { beginDt, ord } = toDbObj(track) as { beginDt: number; ord: number }
  expect(ord).toBe(-beginDt)
  return new Date(beginDt)
}

describe.each([
  'America/Chicago',
  'America/St_Johns',
  'Europe/Berlin',
  'Asia/Kolkata',
  'Asia/Beirut',
  'Pacific/Auckland',
  'Pacific/Kiritimati',
  'Pacific/Pago_Pago',
])('read in %s', (zone) => {
  const check = (name: string, dt: string, tz: string, day: string) =>
    test(name, () => {
      vi.stubEnv('TZ', zone)
      const record = stored(dt, tz)
      const track = read(record)
      expect(toIsoDate(track.beginDt)).toBe(day)
      expect(track.beginDt).toEqual(beginOfDay(track.beginDt))
      expect(begin(track)).toEqual(new Date(dt))
      expect(begin({ ...track, note: 'another' })).toEqual(new Date(dt))
      // another day and back again; a day that is picked is one of the record's zone
      const later = new Date(2026, 6, 2)
      expect(toIsoDate(read({ ...record, beginDt: Number(begin({ ...track, beginDt: later })) }).beginDt)).toBe(
        '2026-07-02',
      )
      expect(begin({ ...track, beginDt: new Date(track.beginDt) })).toEqual(new Date(dt))
    })

  check('from New York', '2026-11-16T00:00-05:00', 'America/New_York', '2026-11-16')
  check('from half an hour beside the others', '2026-11-16T00:00+05:30', 'Asia/Kolkata', '2026-11-16')
  check('from far in the east', '2026-11-16T00:00+14:00', 'Pacific/Kiritimati', '2026-11-16')
  check('from far in the west', '2026-11-16T00:00-11:00', 'Pacific/Pago_Pago', '2026-11-16')
  check('from the day on which the clocks go forward', '2026-03-08T00:00-05:00', 'America/New_York', '2026-03-08')
  check('from the day after', '2026-03-09T00:00-04:00', 'America/New_York', '2026-03-09')
  check('from a day without a midnight', '2026-03-29T01:00+03:00', 'Asia/Beirut', '2026-03-29')
  check('from a day with two', '2026-11-01T00:00-04:00', 'America/Havana', '2026-11-01')
  check('picked an hour further west by an older app', '2026-11-16T00:00-06:00', 'America/New_York', '2026-11-16')
  check('picked further east by an older app', '2026-11-16T00:00+01:00', 'America/New_York', '2026-11-16')
  check('entered at noon by an older app', '2026-11-16T12:00-05:00', 'America/New_York', '2026-11-16')
})

test.each([undefined, '', 'Mars/Olympus_Mons'])('without a known time zone (%s) it is an instant', (tz) => {
  vi.stubEnv('TZ', 'America/Chicago')
  const track = read(stored('2026-11-16T05:00Z', tz))
  expect([track.beginDt, track.storedBeginDt]).toEqual([new Date('2026-11-16T05:00Z'), undefined])
  expect(begin({ ...track, beginDt: new Date(2026, 10, 17) })).toEqual(new Date('2026-11-17T06:00Z'))
})

test('what happens at an instant does so everywhere', () => {
  vi.stubEnv('TZ', 'America/Chicago')
  const moved = allTrackTypeKeyz.filter((trackTypeKey) => {
    const dt = new Date('2026-11-16T05:00Z')
    return !isEqualDt(read(toDbObj({ trackTypeKey, beginDt: dt, tz: 'Europe/Berlin' }) as TrackDbObj).beginDt, dt)
  })
  expect(moved).toEqual(allTrackTypeKeyz.filter(isDatedByDay))
})

test.each([8.64e15, -8.64e15, 8.64e15 - 3_600_000])('a day at the end of time (%d) can be read and stored', (ms) => {
  for (const zone of ['America/Chicago', 'Pacific/Auckland']) {
    vi.stubEnv('TZ', zone)
    const track = read({ ...stored('2026-11-16', 'Asia/Kolkata'), beginDt: ms })
    expect([Number.isNaN(Number(track.beginDt)), Number(begin(track))]).toEqual([false, ms])
  }
})
