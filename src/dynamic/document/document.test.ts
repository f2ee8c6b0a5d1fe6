// biome-ignore-all lint/suspicious/noTemplateCurlyInString: the placeholders of documents look so
import { expect, test } from 'vitest'
import { placeCards } from '../card/placeCards'
import { box, outline, words } from '../testing/sections'
import { insertAtPlacement, remove, replace } from './edit'
import { findState } from './findState'
import { parseResponse, parseSections } from './parse'
import { fnv1a64Hex, toKey } from './toKey'
import { interpolateDeep, matchesVars } from './vars'

// The hash of '' is the start value of FNV-1a. The é goes in as the single unit 0xe9, not as the
// two bytes that it has in UTF-8.
test.each([
  ['', 'cbf29ce484222325'],
  ['abc', 'e71fa2190541574b'],
  ['\u00e9', 'af64644c8602d3a4'],
])('the hash of %j is %s', (text, hash) => expect(fnv1a64Hex(text)).toBe(hash))

test('a key is the id, or the hash of the section as it arrived and its index', () => {
  // `props` stands before `type` on purpose: parsing must keep that order and add nothing that
  // shows in the JSON, or the hash would differ. The index sets the two equal sections apart.
  const arrived = '{"props":{"text":"a","children":[{"type":"view","props":{}}]},"type":"text"}'
  const sections = parseSections(JSON.parse(`[${arrived},${arrived},{"id":"c","type":"view","props":{}}]`))
  expect(sections?.map(toKey)).toEqual([`h${fnv1a64Hex(arrived)}-0`, `h${fnv1a64Hex(arrived)}-1`, 'c'])
})

test('what is no section is left out, at any depth', () => {
  // In turn: two that are no objects, one without props, one without a type.
  const broken = [null, 'a', { id: 'x', type: 'view' }, { id: 'y', props: {} }]
  const given = [...broken, { id: 'a', type: 'view', props: { children: [...broken, box('b')] } }]
  expect(outline(parseSections(given))).toBe('a(b)')
})

// One unfit field costs the whole card. A placement of 0 is fine, but '0' as text isn't.
test.each([
  [{}, true],
  [{ id: '' }, false],
  [{ sections: [] }, false],
  [{ placement: '0' }, false],
])('a card with %j is shown: %s', (change, isShown) => {
  const card = { id: 'a', placement: 0, sections: [words('a')], ...change }
  expect(Boolean(parseResponse({ pages: { a: { card } } }).pages?.get('a')?.card)).toBe(isShown)
})

/**
 * The id b occurs twice, inside a and at the top, so that an edit has to reach both. In the
 * outline this tree is 'a(b(c)) d(e) b'.
 */
const tree = [box('a', box('b', box('c'))), box('d', box('e')), box('b')]
const x = [box('x')]
// What an edit puts in isn't walked again: a new b after each b gives one more each time, not an
// endless row.
test.each([
  [remove(['c', 'd']), 'a(b) b'],
  [replace('b', x), 'a(x) d(e) x'],
  [replace('b', []), 'a d(e)'],
  [insertAtPlacement({ type: 'before', id: 'e' }, x), 'a(b(c)) d(x e) b'],
  [insertAtPlacement({ type: 'after', id: 'b' }, [box('b')]), 'a(b(c) b) d(e) b b'],
  [insertAtPlacement({ type: 'firstChild', id: 'b' }, x), 'a(b(x c)) d(e) b(x)'],
  [insertAtPlacement({ type: 'lastChild', id: 'b' }, x), 'a(b(c x)) d(e) b(x)'],
])('edit %#', (edit, result) => expect(outline(edit(tree))).toBe(result))

test('what an edit does not touch stays the same object', () => {
  // Removing c makes a new a and a new b above it, but d, at index 1, is not on that way.
  expect(remove(['c'])(tree)[1]).toBe(tree[1])
  const nameless = [...tree, words('no id')]
  // An undefined among the ids must not match a section that has no id, and 'inside' is no known
  // placement type, so neither edit changes anything.
  for (const edit of [remove(['z', undefined]), insertAtPlacement({ type: 'inside', id: 'a' }, x)])
    expect(edit(nameless)).toBe(nameless)
})

test.each([
  ['guides/tag/Sleep', 'guides/tag/*'],
  ['guides/tag/', 'guides/tag/*'],
  ['guides/tag/Sleep/more', 'guides/**'],
  ['guides/a', 'guides/a'],
  ['guides', undefined],
  ['x/y', 'x/*'],
  ['x/y/z', undefined],
])('the state of %s is that of %s', (path, key) => {
  const keys = ['guides/**', 'guides/tag/*', 'guides/a', 'x/*', '*/y']
  const states = new Map(keys.map((key) => [key, { navigationOptions: { key } }]))
  expect(findState(states, path)?.navigationOptions?.key).toBe(key)
})

// No condition, or an empty one, holds. Values are compared strictly, so 1 is not '1', and a
// variable that is absent doesn't equal null.
test.each([
  [undefined, true],
  [{}, true],
  [{ n: 1, s: '1' }, true],
  [{ s: 1 }, false],
  [{ missing: null }, false],
  [{ inherited: 'yes' }, false],
])('the condition %j holds: %s', (condition, holds) =>
  expect(matchesVars(condition, Object.assign(Object.create({ inherited: 'yes' }), { n: 1, s: '1' }))).toBe(holds),
)

// 'a.b' is one name, not a path. A plain string replacement would read '$&' as the matched text,
// so it has to come out as it went in. What every object inherits, such as `constructor`, is as
// empty as a missing name.
test('placeholders are filled at any depth, from the page’s own variables only', () =>
  expect(
    interpolateDeep({ a: ['${n} ${a.b} {n}', 2, null], b: '<${constructor}${gone}>' }, { n: 5, 'a.b': '$&' }),
  ).toEqual({
    a: ['5 $& {n}', 2, null],
    b: '<>',
  }))

// Negative placements count from the end: with three children -1 is 3 + 1 - 1 = 3, after the last,
// and -2 is before C. Those too large or too small stop at the ends, 10 at 3 and -10 at 0. Cards
// at the same place keep their order, as Y and Z do.
test.each([
  ['ABC', { X: 0, Y: -1, Z: 10, W: 1 }, 'XAWBCYZ'],
  ['ABC', { X: -2, Y: -10 }, 'YABXC'],
  ['', { X: 3, Y: -1, Z: 0 }, 'XYZ'],
])('%s with the cards %j is %s', (children, placements, result) => {
  const cards = Object.entries(placements).map(([card, placement]) => ({ card, placement }))
  expect(placeCards([...children], cards).join('')).toBe(result)
})
