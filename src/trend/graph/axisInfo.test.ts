/*
 * Checks which labels and ticks the scale picks for a given maximum, and where a value lands on
 * it.
 */
import { expect, test } from 'vitest'
import { HOUR, MINUTE, SECOND } from '~/util/date'
import { type AxisInfo, bottomForAxis, toAxisInfoDefault, toAxisInfoDuration } from './axisInfo'

const labelz = ({ tickz }: AxisInfo) => tickz.flatMap(({ label }) => label ?? []).join(', ')

// A maximum that would sit on the top label gets one more above it: 20 in steps of 5 ends at 25.
test.each([
  [0, '0, 5, 10, 15, 20', 1],
  [0.3, '0, 0.1, 0.2, 0.3, 0.4', 0.02],
  [1, '0, 0.2, 0.4, 0.6, 0.8, 1, 1.2', 0.05],
  [3, '0, 1, 2, 3, 4', 0.2],
  [7, '0, 1, 2, 3, 4, 5, 6, 7, 8', 0.2],
  [7.3, '0, 2, 4, 6, 8, 10', 0.5],
  [9.5, '0, 2, 4, 6, 8, 10, 12', 0.5],
  [15, '0, 5, 10, 15, 20', 1],
  [20, '0, 5, 10, 15, 20, 25', 1],
  [45, '0, 10, 20, 30, 40, 50', 2],
  [99, '0, 20, 40, 60, 80, 100, 120', 5],
  [250, '0, 50, 100, 150, 200, 250, 300', 10],
  [1000, '0, 200, 400, 600, 800, 1000, 1200', 50],
])('amounts up to %d', (max, labels, tickStep) => {
  const axis = toAxisInfoDefault(max, { locale: {} })
  // Ticks start at 0, so the one at index 1 equals the step.
  expect([labelz(axis), axis.tickz[1]?.value, String(axis.range)]).toEqual([labels, tickStep, labels.split(' ').at(-1)])
})

// The top must exceed the maximum: a second below an hour fits 60 minutes, with 60 / 5 + 1 = 13
// ticks, while a full hour moves on to 90 and 19.
test.each([
  [0, '0m, 1m, 2m, 3m, 4m, 5m', 6],
  [HOUR - SECOND, '0m, 15m, 30m, 45m, 1h', 13],
  [60 * MINUTE, '0m, 15m, 30m, 45m, 1h, 1h 15m, 1h 30m', 19],
  [30 * HOUR, '0m, 4h, 8h, 12h, 16h, 20h, 24h', 25],
])('durations up to %d ms', (max, labels, tickCount) => {
  const axis = toAxisInfoDuration(max)
  expect([labelz(axis), axis.tickz.length]).toEqual([labels, tickCount])
})

test('a column ends at the top of the axis', () => {
  expect([bottomForAxis(6, 24), bottomForAxis(30, 24)]).toEqual(['25%', '100%'])
})
