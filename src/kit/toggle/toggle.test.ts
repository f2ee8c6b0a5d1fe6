/*
 * Checks how `toSetValuez` merges, orders and empties its rows, and how `toggleOf` turns a press
 * into the next selection.
 */
import { expect, test } from 'vitest'
import { dict } from '~/util/value'
import { toggleOf } from './RadioEditorGroup'
import { toSetValuez } from './setValuez'

const nowDt = new Date('2025-03-05T12:00')
const used = (day: string, count = 1) => ({ lastDt: new Date(`2025-${day}T10:00`), count })
const keyz = (...args: Parameters<typeof toSetValuez>) => toSetValuez(...args)?.map(({ key }) => key)

test('values of a set are the built-in and the recent ones, once each, by name', () => {
  // Built from pairs, because `__proto__` in an object literal would set the prototype instead of
  // adding an entry.
  const recent = dict([
    ['Gripe water', used('03-01')],
    ['constructor', used('03-02')],
    ['__proto__', used('03-02')],
  ] as const)
  // "Gripe water" is in both sources: the recent row replaces the built-in one, so its date and
  // count survive.
  const rows = toSetValuez('MEDICAL.MEDICINE:medicinez', recent, nowDt, ['Motrin', 'Gripe water'])
  expect(rows).toEqual([
    { key: 'Gripe water', ...used('03-01') },
    { key: 'Motrin' },
    { key: '__proto__', ...used('03-02') },
    { key: 'constructor', ...used('03-02') },
  ])
})

test('foods of the last days are ordered by use', () => {
  // Carrot's nine uses lie too far back to count, so it sorts by name with the unused Zucchini.
  // Banana's three uses beat one each for Apple and Pear, whose tie the name settles.
  const recent = { Pear: used('03-02', 1), Apple: used('03-02', 1), Banana: used('03-05', 3), Carrot: used('03-01', 9) }
  expect(keyz('FEED.SOLID:foodz', recent, nowDt, ['Zucchini', 'Carrot'])).toEqual([
    'Carrot',
    'Zucchini',
    'Banana',
    'Apple',
    'Pear',
  ])
})

test('a set without values is null', () => {
  expect(toSetValuez('PARENT_ROUTINE:routinez', {}, nowDt)).toBeNull()
  expect(toSetValuez('FEED.BOTTLE:formulaNamez', null, nowDt, ['Hipp', 'Aptamil'])).toEqual([
    { key: 'Aptamil' },
    { key: 'Hipp' },
  ])
})

// The result follows the order of the options, drops a value that is no longer an option, and is
// null rather than an empty list.
test.each([
  [null, 'b', ['b']],
  [['c', 'a'], 'b', ['a', 'b', 'c']],
  [['b'], 'b', null],
  [['gone', 'a'], 'c', ['a', 'c']],
])('%j and a press on %s', (value, pressed, expected) => {
  expect(toggleOf([{ value: 'a' }, { value: 'b' }, { value: 'c' }], value, pressed)).toEqual(expected)
})
