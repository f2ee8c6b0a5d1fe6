import { describe, expect, test } from 'vitest'
import { errorsOfChange } from './formError'

describe('of the errors of a stored record, a change answers for', () => {
  const errorFieldz = { outOfRange: ['begin', 'end'] }
  test.each([
    ['what it brought', { note: 'required' }, {}, [], { note: 'required' }],
    ['what it brought beside a field that stayed', { end: 'lteBegin' }, {}, ['begin'], { end: 'lteBegin' }],
    ['nothing that stood there', { begin: 'past', end: 'past' }, { begin: 'past', end: 'past' }, ['note'], {}],
    ['a field that it changed to another mistake', { begin: 'past' }, { begin: 'past' }, ['begin'], { begin: 'past' }],
    ['a mistake of another kind', { begin: 'required' }, { begin: 'past' }, ['begin'], { begin: 'required' }],
    [
      'a length whose end it moved',
      { length: 'outOfRange' },
      { length: 'outOfRange' },
      ['end'],
      { length: 'outOfRange' },
    ],
    ['no length whose ends stayed', { length: 'outOfRange' }, { length: 'outOfRange' }, ['length'], {}],
    ['nothing where nothing is wrong', undefined, { begin: 'past' }, ['begin'], {}],
  ])('%s', (_, errors, before, changed: string[], counts) =>
    expect(errorsOfChange(errors, before, (field) => changed.includes(field), errorFieldz)).toEqual(counts),
  )
})
