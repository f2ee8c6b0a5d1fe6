/*
 * Runs profiles through reading, writing and checking by way of the module's exported functions,
 * not the type classes themselves. `writes` and `refuses` register one test per call, and the
 * table at the end covers changes to profiles that already had an error. Checks that depend on
 * today fix the clock first, and it is reset after each test.
 */
import { afterEach, expect, test } from 'vitest'
import { setClock } from '~/util/clock'
import { type ChildDbObj, type ChildForm, ChildType, childFromDbObj, childToDbObj, validateChild } from '.'

/**
 * Text without a zone is read as local time, so this gives local midnight wherever the tests run.
 */
const day = (text: string) => new Date(`${text}T00:00`)
afterEach(() => setClock())

test('an old record without a type is a baby, and what it lacks or garbles is absent', () => {
  // 'toString' is a name that plain objects inherit, and a night without a comma has no two ends
  // to read.
  const stored = { name: 'Mia', birthDate: '2025-03-01', gender: 'toString', nightBeginEnd: '19:00' }
  expect(childFromDbObj(stored, 'k')).toEqual({
    key: 'k',
    childTypeKey: 'CHILD',
    name: 'Mia',
    birthDate: day('2025-03-01'),
    birthDateAdjusted: null,
    genderKey: null,
    nightBeginEnd: null,
  })
  expect(childFromDbObj({ nightBeginEnd: 'x,07:00' }, 'k')?.nightBeginEnd).toEqual({
    begin: undefined,
    end: { hours: 7, minutes: 0 },
  })
  // A stored unknown type gives null, but `of` falls back to the baby's type, even for an
  // inherited name such as 'constructor'.
  expect(childFromDbObj({ type: 'TWIN' }, 'k')).toBeNull()
  expect(ChildType.of({ childTypeKey: 'constructor' }).key).toBe('CHILD')
})

const writes = (child: ChildForm, stored: ChildDbObj) =>
  test(`stores ${JSON.stringify(stored)}`, () => {
    expect(childToDbObj(child)).toEqual(stored)
  })
/**
 * Has no `gender`, since a form without `genderKey` writes none.
 */
const baby = { type: 'CHILD', name: 'Mia', birthDate: null, birthDateAdjusted: null, nightBeginEnd: null }
writes({ name: ' Mia ' }, baby)
writes(
  { name: 'Mia', genderKey: null, birthDate: new Date('2025-03-01T23:30') },
  { ...baby, gender: null, birthDate: '2025-03-01' },
)
// Hours are limited to 23 and minutes to 59, and missing minutes count as 0.
writes(
  { name: 'Mia', nightBeginEnd: { begin: { hours: 24.6, minutes: 75 }, end: { hours: 7 } } },
  { ...baby, nightBeginEnd: '23:59,07:00' },
)
// The birth date is dropped because the parent type doesn't write one.
writes(
  { childTypeKey: 'PARENT', name: 'An  na', disabled: false, birthDate: day('1990-01-01') },
  { type: 'PARENT', name: 'An na', disabled: null },
)
writes(
  { childTypeKey: 'PREGNANCY', name: 'Pea', disabled: true, dueDate: day('2026-01-02') },
  { type: 'PREGNANCY', name: 'Pea', disabled: true, dueDate: '2026-01-02' },
)

const refuses = (child: ChildForm, errors: object) =>
  test(`${JSON.stringify(child)} has the errors ${JSON.stringify(errors)}`, () => {
    setClock(new Date('2025-06-01T15:00'))
    expect(validateChild({ name: 'Mia', ...child })).toEqual(errors)
  })
const birthDate = day('2025-01-01')
refuses({ birthDate, birthDateAdjusted: day('2025-10-08') }, {})
refuses({ birthDate, birthDateAdjusted: day('2025-10-09') }, { birthDateAdjusted: 'outOfRange' })
refuses({ name: ' ' }, { name: 'required', birthDate: 'required' })
refuses({ name: 'x'.repeat(65), childTypeKey: 'PARENT' }, { name: 'maxlength' })
refuses({ childTypeKey: 'PREGNANCY' }, { dueDate: 'required' })
refuses({ childTypeKey: 'PREGNANCY', dueDate: day('2025-06-01') }, { dueDate: 'past' })
refuses({ childTypeKey: 'PREGNANCY', dueDate: day('2026-03-08') }, {})
refuses({ childTypeKey: 'PREGNANCY', dueDate: day('2026-03-09') }, { dueDate: 'outOfRange' })

/**
 * Both are already wrong on 2025-06-01: one due date has passed, and the adjusted date is far more
 * than 280 days after birth. A new name alone doesn't answer for that and passes, while a birth
 * date of 2025-01-02 brings the gap to exactly 280 days.
 */
const stored = {
  overdue: { childTypeKey: 'PREGNANCY', name: 'Pea', dueDate: day('2025-05-30') },
  baby: { name: 'Mia', birthDate: day('2024-01-01'), birthDateAdjusted: day('2025-10-09') },
} as const
test.each<[keyof typeof stored, ChildForm, object]>([
  ['overdue', { disabled: true, genderKey: 'FEMALE', name: 'Robin' }, {}],
  ['overdue', { name: '' }, { name: 'required' }],
  ['overdue', { dueDate: day('2025-05-31') }, { dueDate: 'past' }],
  ['overdue', { dueDate: null }, { dueDate: 'required' }],
  ['baby', { name: 'Max' }, {}],
  ['baby', { birthDate: day('2024-01-02') }, { birthDateAdjusted: 'outOfRange' }],
  ['baby', { birthDate: day('2025-01-02') }, {}],
])('a change of the stored profile %s to %j has the errors %j', (key, change, errors) => {
  setClock(new Date('2025-06-01T15:00'))
  expect(validateChild({ ...stored[key], ...change }, stored[key])).toEqual(errors)
})
