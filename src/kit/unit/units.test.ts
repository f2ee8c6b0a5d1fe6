/*
 * Checks how units are chosen for an entry, how figures are converted and restored, and what
 * counts as a loss on closing. The way back depends on object identity: it is found through the
 * very Decimal that the first conversion returned.
 */
import { describe, expect, test } from 'vitest'
import { mass, volume } from '~/commons/unit'
import { Decimal } from '~/util/decimal'
import { type AmountForm, applyLastUnits, convertFigure, hasAmountChanges, inUnitsOf } from './units'

test('a new entry starts with the unit chosen last, else with that of the entry before', () => {
  // Weight takes LB from the config over KG, height falls back to the CM of the entry before, and
  // head size has neither, so the form's own IN stays.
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

test('what is added to an entry is in the units that it has of the kind', () => {
  // KG has no weight beside it and so doesn't count; CM counts and replaces IN, which is of the
  // same kind.
  const entry: AmountForm = { height: Decimal(50), heightUnitKey: 'CM', weightUnitKey: 'KG' }
  expect(inUnitsOf(entry, { headSizeUnitKey: 'IN', weightUnitKey: 'LB' })).toEqual({
    headSizeUnitKey: 'CM',
    weightUnitKey: 'LB',
  })
})

describe('an amount in another unit', () => {
  const round = (value: Decimal) => value.round(2)
  test.each([
    [volume, '90', 'ML', 'FLOZ', '3.04'],
    [volume, '3', 'FLOZ', 'ML', '88.72'],
    [mass, '3.4567', 'KG', 'LB', '7.62'],
    [volume, '3', 'BARREL', 'ML', '3'],
    [volume, '3', undefined, 'ML', '3'],
  ])('%s: %s %s in %s is %s, and back again', (kind, text, from, to, expected) => {
    const stored = Decimal(text)
    const converted = convertFigure(kind, [stored, from], to, round)
    expect(converted.toString()).toBe(expected)
    // `toBe` asks for the same object: 3.04 FLOZ recomputed would be about 89.9 ML, not 90.
    // Unknown units are left out, since nothing was converted.
    if (from && kind.byKey[from]) expect(convertFigure(kind, [converted, to], from, round)).toBe(stored)
  })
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
