/*
 * Pins down the pure functions behind the search list: which rows a query yields, which name Enter
 * stands for, how names are spread over sections and how new ones are kept. Most cases share one
 * set of items, and rows are turned into short strings so that order and content are compared
 * together.
 */
import { describe, expect, test } from 'vitest'
import { addSelected, findText, nameTyped, type SearchItem, toSearchSection, toSearchSections } from './sections'

/**
 * HepB can be found by its second line, Pear can't, and Gripe  Water keeps its double gap on
 * purpose.
 */
const items: SearchItem[] = [
  { key: 'Banana' },
  { key: 'Potato' },
  { key: 'Sweet Potato' },
  { key: 'HepB', info: 'Hepatitis B', isMatchInfo: true },
  { key: 'Pear', info: 'Fruit' },
  { key: 'Gripe  Water' },
]

describe('a search', () => {
  // A plus marks the offer to add; name@2+4 is a match at 2 of length 4; a bare name was found
  // without a match to emphasise.
  const check = (query: string | null, expected: string[], added: string[] = []) =>
    test(`for "${query}"`, () => {
      const { data } = toSearchSection(items, added, query)
      expect(
        data.map(({ isNew, match, name }) =>
          isNew ? `+${name}` : match ? `${name}@${match.at}+${match.length}` : name,
        ),
      ).toEqual(expected)
    })
  check('tato', ['+tato', 'Potato@2+4', 'Sweet Potato@8+4'])
  check('ban', ['+ban', 'Banana@0+3'])
  // The whole name is there already, so no offer to add it.
  check('banana', ['Banana@0+6'])
  check('  sweet   potato ', ['Sweet Potato@0+12'])
  check('hepatitis', ['+hepatitis', 'HepB'])
  check('fruit', ['+fruit'])
  check('  Kale ', ['+Kale'])
  check('kale', ['Kale@0+4'], ['Kale', 'Pear'])
  // A lookup in a plain object would find this inherited property and take the name for known.
  check('constructor', ['+constructor'])
  // as another app may have stored it
  check('gripe water', ['Gripe  Water'])
  // An empty key is found at 0 in every name, and nothing is offered.
  check(null, ['Banana@0+0', 'Potato@0+0', 'Sweet Potato@0+0', 'HepB@0+0', 'Pear@0+0', 'Gripe  Water@0+0'])
})

describe('a name that is finished with Enter', () => {
  const names = ['KALE', 'Kale', 'Gripe  Water']
  const check = (typed: string, expected: string, selected: string[] = []) =>
    test(`"${typed}" beside ${selected.join() || 'nothing'}`, () =>
      expect(nameTyped(typed, selected, names)).toBe(expected))
  check('  Vitamin   K ', 'Vitamin K')
  check('Kale', 'Kale')
  // Neither name is typed exactly, so the first that differs in capitals wins.
  check('kale', 'KALE')
  // The selected Kale goes before the exact KALE.
  check('KALE', 'Kale', ['Pear', 'Kale'])
  check('gripe water ', 'Gripe  Water')
  check('   ', '')
})

test('the start of a word comes before the middle of one', () => {
  // In Apple Pie the first p is at 1, but the one that begins Pie, at 6, is preferred.
  expect([findText('Apple Pie, Pear', 'p'), findText('Opal Pear', 'pe'), findText('Pear Pear', 'pe')]).toEqual([
    { at: 6, length: 1 },
    { at: 5, length: 2 },
    { at: 0, length: 2 },
  ])
})

test('without a search, names stand in one section each and empty sections are left out', () => {
  const labels = { labelNew: 'Just Added', labelRecent: 'Recent', labelAll: 'All' }
  const rowsOf = (added: string[], isRecent?: (item: SearchItem) => boolean) =>
    toSearchSections(items, added, isRecent, labels).map(({ data, label }) =>
      [label, ...data.map(({ rowKey }) => rowKey)].join(' '),
    )
  // Pear was added but is also an item, so it stays under All; Banana is recent and leaves All.
  expect(rowsOf(['Kale', 'Pear'], ({ key }) => key.endsWith('a'))).toEqual([
    'Just Added new:Kale',
    'Recent recent:Banana',
    'All item:Potato item:Sweet Potato item:HepB item:Pear item:Gripe  Water',
  ])
  expect(rowsOf([])).toEqual(['All item:Banana item:Potato item:Sweet Potato item:HepB item:Pear item:Gripe  Water'])
  expect(toSearchSections([], [], undefined, labels)).toEqual([])
})

test('new names stay when they are deselected', () => {
  const added = addSelected([], ['Quinoa', 'Pear', 'Kale'], items)
  expect(added).toEqual(['Kale', 'Quinoa'])
  // Checks identity, not just equality: SearchListMulti relies on it to stop setting state.
  expect(addSelected(added, ['Quinoa'], items)).toBe(added)
})
