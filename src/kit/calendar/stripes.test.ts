/*
 * Checks how `toStripesImage` spreads stripes over gradients: `layerz` turns spans in percent into
 * stripes coloured by position, then reads back each gradient's colours.
 */
import { expect, test } from 'vitest'
import { range } from '~/util/list'
import { toStripesImage } from './stripes'

/** The colours of each gradient, the uppermost first. */
const layerz = (spanz: readonly (readonly [number, number])[]) =>
  toStripesImage(spanz.map(([from, to], at) => ({ from: from / 100, to: to / 100, color: `#${at}` })))
    .split('linear-gradient')
    .slice(1)
    .map((gradient) => gradient.match(/#\d+/g)?.join(''))

// In the second case `#3` begins at 30, below the end of `#1` at 20 but inside `#0`, so it joins
// `#1`.
test.each([
  [
    'stripes that only touch share a gradient',
    [
      [0, 10],
      [10, 20],
    ],
    ['#0#1'],
  ],
  [
    'one within another lies over it',
    [
      [0, 50],
      [10, 20],
      [15, 25],
      [30, 40],
      [60, 70],
    ],
    ['#2', '#1#3', '#0#4'],
  ],
  [
    'so does a later one that begins higher up',
    [
      [50, 60],
      [40, 55],
    ],
    ['#1', '#0'],
  ],
] as const)('%s', (_, spanz, expected) => expect(layerz(spanz)).toEqual(expected))

// The thirteenth stripe finds its gradient full with 12.
test('a crowded day is spread over several gradients', () => {
  expect(layerz(range(14).map((at) => [at, at + 1]))).toEqual(['#12#13', '#0#1#2#3#4#5#6#7#8#9#10#11'])
})
