import { expect, test } from 'vitest'
import { namesOf, withEntry, withNames, withoutName } from './nameMap'

test('a name that stays picked keeps its entry; picked again, it starts empty', () => {
  const both = withNames({ Tylenol: { note: 'at night' } }, ['Tylenol', 'Advil'])
  expect(both).toEqual({ Tylenol: { note: 'at night' }, Advil: {} })
  expect(namesOf(both)).toEqual(['Advil', 'Tylenol'])
  expect(withNames(withoutName(both, 'Tylenol'), ['Tylenol'])).toEqual({ Tylenol: {} })
})

test.each(['constructor', '__proto__'])('"%s" is a name like any other', (name) => {
  const picked = withNames({ Advil: {} }, ['Advil', name])
  expect(picked[name]).toEqual({})
  expect(withEntry(picked, name, { note: 'x' })[name]).toEqual({ note: 'x' })
  expect(namesOf(withoutName(picked, name))).toEqual(['Advil'])
})
