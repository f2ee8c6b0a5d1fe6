/*
 * Each `check` call registers one test, named after its times, that compares the days and row
 * counts of the sections found.
 */
import { expect, test } from 'vitest'
import { toDaySectionz } from './daySections'

/** Times as "day hour:minute" of one March; sections as [day, rows]. */
const check = (timez: string[], sectionz: [number, number][]) =>
  test(timez.join(', ') || 'no records', () => {
    // Without a zone the string is read as local time, matching the local midnights expected
    // below.
    const found = toDaySectionz(timez.map((time) => ({ beginDt: new Date(`2025-03-${time.replace(' ', 'T')}`) })))
    expect(found.map(({ data, date }) => [date, data.length])).toEqual(
      sectionz.map(([day, count]) => [new Date(2025, 2, day), count]),
    )
    // Matters for the last case, where the 10th has two sections.
    expect(new Set(found.map(({ key }) => key)).size).toBe(found.length)
  })

check([], [])
check(
  ['10 21:00', '10 08:00', '09 23:00'],
  [
    [10, 2],
    [9, 1],
  ],
)
check(
  ['10 00:00', '09 23:59'],
  [
    [10, 1],
    [9, 1],
  ],
)
check(
  ['10 21:00', '09 23:00', '10 08:00'],
  [
    [10, 1],
    [9, 1],
    [10, 1],
  ],
)
