/*
 * Checks the press counter on a fake clock, with its default count and timeout. Each case lists
 * the pauses before its presses and how many of them should act.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createPressCounter } from './withHiddenTouchable'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const times = (count: number, pause: number) => Array<number>(count).fill(pause)

test.each([
  ['six presses do nothing', times(6, 100), 0],
  ['fourteen act twice', times(14, 100), 2],
  ['each press has ten seconds of its own', times(7, 9999), 1],
  ['a pause of ten seconds starts again', [...times(6, 100), 10_000], 0],
  ['the press after a pause is the first of seven', [...times(6, 100), 10_000, ...times(6, 100)], 1],
])('%s', (_, pausesBefore, expected) => {
  // A new counter for each case, so no count carries over.
  const press = createPressCounter()
  const acted = pausesBefore.filter((pause) => {
    vi.advanceTimersByTime(pause)
    return press()
  })
  expect(acted).toHaveLength(expected)
})
