/*
 * Pins down, on small literals, how broken licence lines are rejoined and how credits are ordered.
 */
import { expect, test } from 'vitest'
import { normWhitespace, sortCreditz } from './credits'

test('a licence keeps its paragraphs and their indentation, and loses the breaks within them', () =>
  expect(normWhitespace('Permission is \n  granted\nto all.\n\n  1. Keep this.')).toBe(
    'Permission is granted to all.\n\n  1. Keep this.',
  ))

test('credits are in the order of their smallest names, capitals first', () => {
  const creditz = [['c'], ['d', 'b'], ['Z']].map((names) => ({
    license: names.join(),
    softwarez: names.map((name) => ({ name, url: '' })),
  }))
  // 'd,b' sorts by its 'b', so it precedes 'c'; 'Z' leads because capitals have lower codes.
  expect(sortCreditz(creditz).map(({ license }) => license)).toEqual(['Z', 'd,b', 'c'])
})
