/*
 * Checks the arithmetic behind a long list without drawing anything: single steps of `nextDrawn`,
 * its coming to an end, the edges from `toEdgez` and the shift by `followRows`. Spans leave out
 * their `end`, so [0, 11] means rows 0 to 10.
 */
import { expect, test } from 'vitest'
import { AT_ONCE, followRows, MOVING, nextDrawn, type Pace, RESTING, toEdgez } from './drawnRows'

// a thousand rows, ten to a screen
const edgez = Array.from({ length: 1001 }, (_, at) => at * 100)

// At row 50, for example, 1.5 screens below the sight reach row 75, past the 71 drawn. Two screens
// are added from 7100, which gives 92, and above only two screens stay, from row 30.
test.each<[string, Pace, number, [number, number], [number, number]]>([
  ['a short screenful is filled at once, and no more', AT_ONCE, 0, [0, 4], [0, 11]],
  ['at rest a few are added', RESTING, 0, [0, 14], [0, 19]],
  ['a scroll runs over what was drawn at rest', MOVING, 40, [0, 71], [0, 71]],
  ['near its end many are added, and those far above go', MOVING, 50, [0, 71], [30, 92]],
  ['on the way back those far below go', MOVING, 100, [90, 200], [70, 131]],
  ['a jump draws only where it lands', MOVING, 0, [500, 560], [0, 11]],
  ['the list ends', MOVING, 980, [940, 995], [960, 1000]],
  ['a header fills the screen', AT_ONCE, -20, [0, 4], [0, 4]],
])('%s', (_, pace, topRow, [begin, end], wanted) => {
  const next = nextDrawn({ begin, end }, edgez, { top: topRow * 100, height: 1000 }, pace)
  expect([next.begin, next.end]).toEqual(wanted)
})

test.each([AT_ONCE, MOVING, RESTING])('the steps come to an end, with the sight drawn: %o', (pace) => {
  const uneven = [0, 0, 50, 9000, 9010, 9020, 30_000, 30_100, 30_100]
  for (const top of [-500, 0, 8500, 20_000, 29_500, 40_000]) {
    let drawn = { begin: 0, end: 1 }
    for (let i = 0; i < uneven.length; i++) drawn = nextDrawn(drawn, uneven, { top, height: 1000 }, pace)
    // `toBe`, not `toEqual`: the very same object must come back once nothing is missing.
    expect(nextDrawn(drawn, uneven, { top, height: 1000 }, pace)).toBe(drawn)
    expect(uneven[drawn.begin]).toBeLessThanOrEqual(Math.max(0, top))
    expect(uneven[drawn.end]).toBeGreaterThanOrEqual(Math.min(top + 1000, 30_100))
  }
})

test('a row that was never drawn counts as the average of the others', () => {
  const heightz = new Map(Object.entries({ a: 50, c: 150 }))
  // The unmeasured `b` gets (50 + 150) / 2 = 100, so it spans 50 to 150.
  expect(toEdgez(['a', 'b', 'c'], heightz)).toEqual([0, 50, 150, 300])
})

test.each([
  ['others come above', 'xyzabcdef', [5, 7]],
  ['others go above', 'cdef', [0, 2]],
  ['others come below', 'abcdefxyz', [2, 4]],
  ['the first of them goes', 'adef', [1, 3]],
  ['all of them go', 'abef', [2, 4]],
])('the same rows stay drawn when %s', (_, after, wanted) => {
  // Rows `c` and `d` are drawn; the first that remains sets the new begin, and the length is kept.
  const { begin, end } = followRows({ begin: 2, end: 4 }, [...'abcdef'], [...after])
  expect([begin, end]).toEqual(wanted)
})
