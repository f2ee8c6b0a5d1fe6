import { expect, test } from 'vitest'
import { coverInsets, Gesture, moved, toInsets, toOffset } from './crop'

const SIDE = 300
const landscape = coverInsets({ width: 4000, height: 3000 }, SIDE)

/** Each step names the fingers that are down, by their x; a gap is a finger that has been lifted. */
function after(...steps: (number | null)[][]) {
  const gesture = new Gesture()
  for (const xs of steps)
    gesture.sample(xs.flatMap((pageX, identifier) => (pageX === null ? [] : [{ identifier, pageX, pageY: 150 }])))
  const { top, right, bottom, left } = moved(landscape, SIDE, gesture.motion)
  return [top, right, bottom, left].map((inset) => Math.round(inset) + 0)
}

test('a photo begins in the middle, just covering the square', () => {
  expect(landscape).toEqual({ top: 0, right: -50, bottom: 0, left: -50 })
  expect(coverInsets({ width: 1000, height: 2005 }, SIDE)).toEqual({ top: -151, right: 0, bottom: -151, left: 0 })
})

test.each([
  ['a tap moves nothing', [[100], []], [0, -50, 0, -50]],
  ['the photo follows a finger', [[100], [130]], [0, -80, 0, -20]],
  ['and stops at the edge', [[100], [250]], [0, -100, 0, 0]],
  ['100 past the edge, 100 back move nothing', [[100], [250], [150]], [0, -100, 0, 0]],
  ['but more than that does', [[100], [250], [140]], [0, -90, 0, -10]],
  [
    'it never gets smaller than the square',
    [
      [100, 200],
      [140, 160],
    ],
    [0, -50, 0, -50],
  ],
  [
    'it grows about its middle',
    [
      [100, 200],
      [50, 250],
    ],
    [-150, -250, -150, -250],
  ],
  [
    'a finger that comes down elsewhere makes no jump',
    [
      [100, 200],
      [100, null],
      [100, 20],
    ],
    [0, -50, 0, -50],
  ],
  [
    'a third finger does nothing',
    [
      [100, 200, 10],
      [100, 200, 90],
    ],
    [0, -50, 0, -50],
  ],
  [
    'two fingers on one spot break nothing',
    [
      [100, 100],
      [90, 110],
    ],
    [0, -50, 0, -50],
  ],
])('%s', (_, steps, expected) => expect(after(...steps)).toEqual(expected))

test('a crop is stored in percent, and fits a square of any size', () => {
  const offset = toOffset({ ...landscape, top: -1e-9 }, SIDE)
  expect(offset).toEqual({ top: '0.000%', right: '-16.667%', bottom: '0.000%', left: '-16.667%' })
  expect(toInsets(offset, 60).left).toBeCloseTo(-10)
})
