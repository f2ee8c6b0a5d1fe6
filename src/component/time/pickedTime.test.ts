import { afterEach, expect, test, vi } from 'vitest'
import { toPastTime } from './pickedTime'

afterEach(() => vi.unstubAllEnvs())

/** All in March 2026; the picked time stands on the day that the field showed. */
const check = (name: string, now: string, picked: string, expected: string, notBefore?: string) =>
  test(name, () => {
    vi.stubEnv('TZ', 'America/New_York')
    const at = (text: string) => new Date(`2026-03-${text}`)
    expect(toPastTime(at(picked), at(now), notBefore ? at(notBefore) : undefined)).toEqual(at(expected))
  })

check('two hours ago, after midnight', '10T01:40', '10T23:40', '09T23:40')
check('earlier this night', '10T01:40', '10T00:10', '10T00:10')
check('this minute', '10T01:40', '10T01:40', '10T01:40')
check('twelve hours ago', '10T10:00', '10T22:00', '09T22:00')
check('longer ago: more likely a slip', '10T10:00', '10T21:59', '10T21:59')
check('later this afternoon', '10T13:00', '10T15:00', '10T15:00')
check('an entry of another day stays there', '10T01:40', '05T23:40', '05T23:40')
check('in the night in which the clocks go forward', '08T04:00', '08T23:30', '07T23:30')
check('an end after midnight of what began before it', '10T01:40', '09T01:10', '10T01:10', '09T23:40')
check('an end that would lie ahead', '10T01:40', '09T02:10', '09T02:10', '09T23:40')
check('an end a little before the begin', '10T22:00', '09T21:00', '09T21:00', '09T21:30')
check('an end on the day of the begin', '10T12:00', '09T21:00', '09T21:00', '09T20:00')
