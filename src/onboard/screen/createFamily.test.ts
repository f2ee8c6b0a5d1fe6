import { afterEach, expect, test } from 'vitest'
import { setClock } from '~/util/clock'
import { isDue, validateChildz, withoutExisting } from './createFamily'

afterEach(() => setClock())

test('a baby three days ahead counts as born, a later one as expected', () => {
  setClock(new Date(2026, 2, 10, 10))
  expect([13, 14].map((day) => isDue({ birthDate: new Date(2026, 2, day) }))).toEqual([false, true])
})

test('a baby needs a date, and a name only when one was typed', () => {
  const birthDate0 = new Date(2026, 2, 10)
  expect(validateChildz({ birthDate0 }, 1)).toEqual({
    childz: [{ name: 'Your Baby', birthDate: birthDate0, genderKey: null }],
    errors: {},
  })
  expect(validateChildz({ birthDate0, name0: '  ', name1: 'x'.repeat(65) }, 2).errors).toEqual({
    name0: 'required',
    name1: 'maxlength',
    birthDate1: 'required',
  })
})

test('a second attempt creates only the babies that are missing', () => {
  const baby = (name: string) => ({ name, birthDate: new Date(2026, 2, 10), genderKey: null })
  const twins = [baby('Your Baby'), baby('Your Baby')]
  expect(withoutExisting(twins, [baby('Your Baby')])).toHaveLength(1)
  expect(withoutExisting([baby('Mia'), baby('Tom')], [baby('Mia')])).toEqual([baby('Tom')])
})
