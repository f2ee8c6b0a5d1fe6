import { describe, expect, test } from 'vitest'
import { Decimal } from '~/util/decimal'
import { ouncesOf, poundsOf, withOunces, withPounds } from './mass'
import { type Digits, partsToValue, valueToParts } from './numberText'

const comma = { locale: { numberDecimal: ',' } }

/** Types the keys one after the other, as the hidden field does; the grey digits stand in brackets. */
function type(keys: string, digits: Digits, theme: object, placeholder = '') {
  let parts = valueToParts('', placeholder, digits, theme)
  let emitted: string | null = null
  for (const key of keys) {
    parts = valueToParts(key === '<' ? parts.raw.slice(0, -1) : parts.raw + key, placeholder, digits, theme)
    emitted = partsToValue(parts, theme)
  }
  const { placeholder: grey, value } = parts
  const shown =
    `[${grey.whole}]${value.whole}[${grey.decimalPoint}]${value.decimalPoint}${value.fraction}[${grey.fraction}]`.replaceAll(
      '[]',
      '',
    )
  return [shown, emitted]
}

describe('typing a number', () => {
  const check = (
    keys: string,
    digits: Digits,
    shown: string,
    emitted: string | null,
    theme = {},
    placeholder?: string,
  ) =>
    test(`${keys || 'nothing'} within ${JSON.stringify(digits)}`, () =>
      expect(type(keys, digits, theme, placeholder)).toEqual([shown, emitted]))
  const clock = { maxFrac: 0, maxWhol: 2, minWhol: 2 }
  const amount = { maxFrac: 3, maxWhol: 4 }
  check('', clock, '[00]', null)
  check('5', clock, '[0]5', '05')
  check('579', clock, '57', '57')
  check('57.<<', clock, '[00]', null)
  check('12.3456', amount, '12.345', '12.345')
  check('123456', amount, '1234', '1234')
  check('1x.', amount, '1.', '1')
  check('1..5', amount, '1.5', '1.5')
  check('5.', amount, '5.', '5')
  check('.5', amount, '[0].5', '0.5')
  check('2.5', amount, '2,5', '2,5', comma)
  check('2,5', amount, '2,5', '2,5', comma)
  check('5', { minFrac: 2 }, '5[.][00]', '5.00')
  check('5.1', { minFrac: 2 }, '5.1[0]', '5.10')
  check('5', {}, '5[.][00]', '5.00', {}, '0.00')
})

test('a value with more digits than fit is cut, not rounded', () => {
  expect(valueToParts('1.975', '', { maxFrac: 2 }, {}).raw).toBe('\t1.97')
})

describe('pounds and ounces', () => {
  const check = (name: string, value: string | null, set: typeof withPounds, typed: string | null, expected: string) =>
    test(name, () =>
      expect(set(value === null ? null : Decimal(value), typed === null ? null : Decimal(typed)).toString()).toBe(
        expected,
      ),
    )
  check('ounces leave the pounds', '7.5', withOunces, '9', '7.5625')
  check('no ounce makes a pound', '7.5', withOunces, '20', Decimal('15.99').div(16).plus(7).toString())
  check('no pounds leave the ounces', '7.5', withPounds, null, '0.5')
  check('no ounces leave the pounds', '7.5', withOunces, null, '7')
  check('ounces alone', null, withOunces, '3', '0.1875')
  check('pounds leave the ounces', '7.5', withPounds, '8', '8.5')
  test('shown', () => expect([poundsOf(Decimal('7.5')), ouncesOf(Decimal('7.5'))].map(String)).toEqual(['7', '8']))
})
