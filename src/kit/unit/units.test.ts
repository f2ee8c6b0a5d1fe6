import { describe, expect, test } from 'vitest'
import { Decimal } from '~/util/decimal'
import { type AmountForm, applyLastUnits, hasAmountChanges } from './units'

test('a new entry starts with the unit chosen last, else with that of the entry before', () => {
  const form = applyLastUnits(
    { headSizeUnitKey: 'IN' },
    'GROW',
    ['weight', 'height', 'headSize'],
    { GROW_weightUnit: 'LB' },
    {
      weightUnitKey: 'KG',
      heightUnitKey: 'CM',
    },
  )
  expect(form).toEqual({ weightUnitKey: 'LB', heightUnitKey: 'CM', headSizeUnitKey: 'IN' })
})

describe('what closing would lose', () => {
  const initial: AmountForm = { weight: Decimal(7.5), weightUnitKey: 'LB', height: null }
  const check = (name: string, patch: AmountForm, expected: boolean) =>
    test(name, () => expect(hasAmountChanges({ ...initial, ...patch }, initial, ['weight', 'height'])).toBe(expected))
  check('nothing', { weight: Decimal('7.50') }, false)
  check('a unit without an amount is nothing', { heightUnitKey: 'CM' }, false)
  check('the unit of an amount', { weightUnitKey: 'KG' }, true)
  check('an amount', { height: Decimal(60), heightUnitKey: 'CM' }, true)
  check('a cleared amount', { weight: null }, true)
})
