import { expect, test } from 'vitest'
import { frameShape } from './frameShape'

test.each([
  ['a photo', 2000, 1000, 2],
  ['a long screenshot', 400, 6000, 1 / 4],
  ['a panorama', 12_000, 900, 4],
])('the frame of %s', (_, width, height, expected) => expect(frameShape(width, height)).toBe(expected))
