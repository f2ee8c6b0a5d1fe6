import { describe, expect, test } from 'vitest'
import type { StopwatchChange } from '~/component'
import type { EditorForm } from '~/kit/editor'
import { MINUTE } from '~/util/date'
import { Decimal } from '~/util/decimal'
import {
  applyBottleDefaults,
  bottleAmounts,
  breastMilk,
  formula,
  hasTypeToggles,
  pickFormula,
  switchType,
  totalTexts,
  unitKeyOf,
} from './bottle'
import { type BreastSide, computeBeginDtUpdate, computeStopwatchSideUpdate, sides } from './breast'

const at = (minute: number) => new Date(Date.UTC(2026, 2, 5, 10, minute))
const [left, right] = sides

function apply(from: EditorForm, ...changes: ((form: EditorForm) => EditorForm)[]): EditorForm {
  const form = { ...from }
  for (const change of changes) Object.assign(form, change(form))
  return form
}

describe('the stopwatches', () => {
  type Step = [BreastSide, StopwatchChange]
  const start = (side: BreastSide, minute: number): Step => [side, { beginDt: at(minute), duration: 0, isStart: true }]
  const stop = (side: BreastSide, ran: number): Step => [side, { beginDt: null, duration: ran * MINUTE, isStop: true }]
  const type = (side: BreastSide, minutes: number): Step => [side, { beginDt: null, duration: minutes * MINUTE }]
  const timed = (steps: Step[], from: EditorForm = {}) =>
    apply(
      from,
      ...steps.map(
        ([side, change]) =>
          (form: EditorForm) =>
            computeStopwatchSideUpdate({ change, form, nowDt: at(30), side }),
      ),
    )
  const check = (name: string, steps: Step[], expected: EditorForm, from?: EditorForm) =>
    test(name, () => expect(timed(steps, from)).toMatchObject(expected))

  check('the first start begins the feed', [start(left, 0)], {
    beginDt: at(0),
    breastLeftBeginDt: at(0),
    breastLeftDuration: 0,
    breastBeginSide: 'LEFT',
    breastEndSide: 'LEFT',
  })
  check('the other side stops the first', [start(left, 0), start(right, 3)], {
    beginDt: at(0),
    breastLeftBeginDt: null,
    breastLeftDuration: 180_000,
    breastRightBeginDt: at(3),
    breastBeginSide: 'LEFT',
    breastEndSide: 'RIGHT',
  })
  check('a side from a phone whose clock is ahead', [start(left, 2), start(right, 1)], { breastLeftDuration: 0 })
  check('a start before the start time moves it', [start(left, 0)], { beginDt: at(0) }, { beginDt: at(5) })
  check('a typed time has just ended', [type(right, 5)], {
    beginDt: at(25),
    breastBeginSide: 'RIGHT',
    breastEndSide: 'RIGHT.nonTimer',
  })
  check('a timed side stays the last against a typed one', [start(right, 0), stop(right, 4), type(left, 5)], {
    breastBeginSide: 'RIGHT',
    breastEndSide: 'RIGHT',
  })
  const mistake = [start(left, 0), stop(left, 2), type(right, 10), type(left, 0)]
  check('a side whose time was taken back is neither the first nor the last', mistake, {
    breastBeginSide: 'RIGHT',
    breastEndSide: 'RIGHT.nonTimer',
  })
  test('a typed zero names no side', () => expect(timed([type(left, 0)])).not.toHaveProperty('breastEndSide'))

  test('the start time takes a first side along that has run ever since', () => {
    expect(computeBeginDtUpdate(timed([start(left, 5)]), at(1))).toEqual({ beginDt: at(1), breastLeftBeginDt: at(1) })
    expect(computeBeginDtUpdate(timed([start(left, 5), start(right, 8)]), at(1))).toEqual({ beginDt: at(1) })
  })
})

describe('the bottle', () => {
  const milk = (on: boolean) => (form: EditorForm) => switchType(form, breastMilk, on)
  const powder = (on: boolean) => (form: EditorForm) => switchType(form, formula, on)
  const four = { bottleVolume: Decimal(4), bottleVolumeUnitKey: 'ML' }

  describe('an amount of 4 mL', () => {
    const lastUnits = { bottleBreastMilkVolumeUnitKey: 'FLOZ', bottleFormulaVolumeUnitKey: 'FLOZ' }
    const check = (name: string, steps: ((form: EditorForm) => EditorForm)[], ...expected: string[]) =>
      test(name, () => {
        const form = apply({ ...lastUnits, ...four }, ...steps)
        const amounts = bottleAmounts.filter((amount) => form[amount])
        expect(amounts.map((amount) => `${amount} ${form[amount]} ${unitKeyOf(form, amount)}`)).toEqual(expected)
      })
    check('goes to a type and back', [milk(true), milk(false)], 'bottleVolume 4 ML')
    check('survives a wrong type', [milk(true), milk(false), powder(true)], 'bottleFormulaVolume 4 ML')
    const corrected = [powder(true), milk(true), powder(false)]
    check('goes over to the type that remains', corrected, 'bottleBreastMilkVolume 4 ML')
    check('never counts for both', [...corrected, powder(true)], 'bottleBreastMilkVolume 4 ML')
    check(
      'waits where the other type has an amount of its own',
      [milk(true), powder(true), () => ({ bottleFormulaVolume: Decimal(2) }), milk(false)],
      'bottleBreastMilkVolume 4 ML',
      'bottleFormulaVolume 2 FLOZ',
    )
  })
  test('the first brand switches formula on; another leaves the typed amount', () => {
    const picked = apply(four, (form) => pickFormula(form, 'A', false))
    expect(picked).toMatchObject({ bottleTypeFormula: true, bottleFormulaVolume: Decimal(4) })
    expect(pickFormula({ ...picked, bottleFormulaVolume: Decimal(6) }, 'B', false)).toEqual({ formulaName: 'B' })
    expect(pickFormula(picked, null, false)).toMatchObject({ bottleTypeFormula: false, formulaName: null })
    expect(pickFormula(four, 'A', true)).toEqual({ formulaName: 'A' })
  })
  test('the total is told in each unit that was typed', () => {
    const both = {
      bottleBreastMilkVolume: Decimal(2),
      bottleBreastMilkVolumeUnitKey: 'FLOZ',
      bottleFormulaVolume: Decimal(60),
      bottleFormulaVolumeUnitKey: 'ML',
    }
    expect(totalTexts(both).map((text) => text.replace(/\s/g, ' '))).toEqual(['4 fl oz', '119 mL'])
    expect(totalTexts({})).toEqual(['0'])
  })

  test.each([
    { enableBreastMilk: true, enableFormula: true, prevFormulaName: 'A', types: [false, false], toggles: true },
    { enableBreastMilk: false, enableFormula: true, prevFormulaName: 'A', types: [false, true], toggles: false },
    { enableBreastMilk: false, enableFormula: true, prevFormulaName: undefined, types: [false, false], toggles: false },
    { enableBreastMilk: true, enableFormula: false, prevFormulaName: 'A', types: [true, false], toggles: false },
    { enableBreastMilk: false, enableFormula: false, prevFormulaName: 'A', types: [false, false], toggles: false },
  ])('a new one, with breast milk $enableBreastMilk, formula $enableFormula, brand $prevFormulaName', (extra) => {
    const form = applyBottleDefaults({ trackTypeKey: 'FEED.BOTTLE' }, 'FEED.BOTTLE', {}, extra)
    expect([form.bottleTypeBreastMilk, form.bottleTypeFormula].map(Boolean)).toEqual(extra.types)
    expect(hasTypeToggles(form, extra)).toBe(extra.toggles)
  })
  test('an entry of a type that the baby no longer gets can still be switched', () =>
    expect(hasTypeToggles({ bottleTypeFormula: true }, { enableFormula: false })).toBe(true))
})
