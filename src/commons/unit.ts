/** What amounts are measured in. The first unit of a kind is its base: every conversion goes through it. */

import { assert } from '~/util/assert'
import { char } from '~/util/char'
import { Decimal, type DecimalOptions } from '~/util/decimal'
import { EnumItem, type EnumOf } from '~/util/enum'
import type { LocaleOptions } from '~/util/format'
import { isAbsent, type Maybe } from '~/util/maybe'
import { dict } from '~/util/value'

/** Anything that knows the device's separators, such as the theme. */
type Theme = LocaleOptions

interface UnitProps {
  label: string
  /** [plural, singular]; the singular is only for 1 and -1. */
  labelPlural?: readonly [string, string]
  /** For headers with little room. */
  labelHeader?: string
  /** False when the label is a whole word. */
  labelAbbreviated?: boolean
  /** Digits after the point that are shown unless the amount itself has more. */
  defaultDecimalPlaces?: number
  ratioConvert?: number
}

/** A unit that is the base of its kind. */
export class UnitItem extends EnumItem {
  declare readonly label: string
  declare readonly labelPlural?: readonly [string, string]
  declare readonly labelHeader?: string
  declare readonly labelAbbreviated?: boolean
  declare readonly defaultDecimalPlaces?: number
  declare readonly ratioConvert?: number
  /** For editors that take an amount in two fields, such as pounds and ounces. */
  declare readonly parts?: readonly UnitPart[]

  constructor(key: string, props: UnitProps) {
    assert(props.label, 'invalidArg', 'label is required')
    super(key, props)
  }

  // an absent amount stays absent
  toBaseUnit(value: Decimal): Decimal
  toBaseUnit(value: Maybe<Decimal>): Decimal | undefined
  toBaseUnit(value: Maybe<Decimal>): Decimal | undefined {
    return isAbsent(value) ? undefined : this.toBase(value)
  }
  fromBaseUnit(value: Decimal): Decimal
  fromBaseUnit(value: Maybe<Decimal>): Decimal | undefined
  fromBaseUnit(value: Maybe<Decimal>): Decimal | undefined {
    return isAbsent(value) ? undefined : this.fromBase(value)
  }
  toBaseUnitNumber(value: number): number
  toBaseUnitNumber(value: Maybe<number>): number | undefined
  toBaseUnitNumber(value: Maybe<number>): number | undefined {
    return isAbsent(value) ? undefined : this.toBaseNumber(value)
  }
  fromBaseUnitNumber(value: number): number
  fromBaseUnitNumber(value: Maybe<number>): number | undefined
  fromBaseUnitNumber(value: Maybe<number>): number | undefined {
    return isAbsent(value) ? undefined : this.fromBaseNumber(value)
  }

  protected toBase(value: Decimal): Decimal {
    return value
  }
  protected fromBase(value: Decimal): Decimal {
    return value
  }
  protected toBaseNumber(value: number): number {
    return value
  }
  protected fromBaseNumber(value: number): number {
    return value
  }

  /** "4.5 fl oz" */
  format(value: Decimal, theme?: Theme, options?: DecimalOptions): string {
    const info = this.formatInfo(value, theme, options)
    return info.value + (this.labelAbbreviated === false ? char.nbsp : char.nnbsp) + info.unitLabel
  }
  formatInfo(value: Decimal, theme?: Theme, options?: DecimalOptions): { value: string; unitLabel: string } {
    const [plural, singular] = this.labelPlural ?? [this.label, this.label]
    return { value: Decimal.format(value, { ...theme, ...options }), unitLabel: value.abs().eq(1) ? singular : plural }
  }

  /** How many places a sum of these amounts is rounded to. */
  roundDp(...values: Maybe<Decimal>[]): number {
    return Math.max(this.defaultDecimalPlaces ?? 0, ...values.map((value) => value?.decimalPlaces ?? 0))
  }
}

export interface UnitPart {
  label: string
  maxWhole: number
  maxFrac: number
  /** How many of these make one of the part before. */
  ratio?: number
}

/** A fixed multiple of the base unit. */
class RatioConvert extends UnitItem {
  declare readonly ratioConvert: number

  constructor(key: string, props: UnitProps) {
    assert(props.ratioConvert, 'invalidArg', 'ratioConvert is required')
    super(key, props)
  }
  protected override toBase(value: Decimal): Decimal {
    return value.div(this.ratioConvert)
  }
  protected override fromBase(value: Decimal): Decimal {
    return value.times(this.ratioConvert)
  }
  protected override toBaseNumber(value: number): number {
    return value / this.ratioConvert
  }
  protected override fromBaseNumber(value: number): number {
    return value * this.ratioConvert
  }
}

/** Drops and tablets have no common measure. */
class Nonconvertible extends UnitItem {
  private fail(): never {
    throw new Error(`nonconvertible enum type '${this.key}'`)
  }
  protected override toBase(): Decimal {
    return this.fail()
  }
  protected override fromBase(): Decimal {
    return this.fail()
  }
  protected override toBaseNumber(): number {
    return this.fail()
  }
  protected override fromBaseNumber(): number {
    return this.fail()
  }
}

class Celsius extends UnitItem {
  protected override toBase(value: Decimal): Decimal {
    return value.times(9).div(5).plus(32)
  }
  protected override fromBase(value: Decimal): Decimal {
    return value.minus(32).times(5).div(9)
  }
  protected override toBaseNumber(value: number): number {
    return (value * 9) / 5 + 32
  }
  protected override fromBaseNumber(value: number): number {
    return ((value - 32) * 5) / 9
  }
}

const OUNCES_PER_POUND = 16

class Pound extends UnitItem {
  override readonly parts = [
    { label: 'lb', maxWhole: 3, maxFrac: 0 },
    { label: 'oz', maxWhole: 2, maxFrac: 2, ratio: OUNCES_PER_POUND },
  ]

  /** "7 lb 4 oz" */
  override format(value: Decimal, theme?: Theme, options?: DecimalOptions): string {
    const [pounds, ounces] = toPoundsAndOunces(value)
    const part = (amount: Decimal, label: string) =>
      Decimal.format(amount, { ...theme, ...options }) + char.nnbsp + label
    return ounces.eq(0) ? part(pounds, 'lb') : part(pounds, 'lb') + char.nbsp + part(ounces, 'oz')
  }
}

/** To the hundredth of an ounce, rounded before the split: 7.9999 lb are not 7 lb 16 oz. */
export function toPoundsAndOunces(value: Decimal): [pounds: Decimal, ounces: Decimal] {
  const ounces = value.times(OUNCES_PER_POUND).round(2)
  const pounds = ounces.div(OUNCES_PER_POUND).trunc()
  return [pounds, ounces.minus(pounds.times(OUNCES_PER_POUND))]
}

/** A kind of unit, with its units as an enumeration. */
export class UnitTypeItem extends EnumItem implements EnumOf<UnitItem> {
  readonly all: readonly UnitItem[]
  readonly allKeyz: readonly string[]
  readonly byKey: { readonly [key: string]: UnitItem | undefined }

  constructor(key: string, units: readonly UnitItem[]) {
    super(key)
    this.all = units
    this.allKeyz = units.map((unit) => unit.key)
    this.byKey = dict(units.map((unit) => [unit.key, unit] as const))
  }

  get base(): UnitItem {
    return this.all[0] as UnitItem
  }

  convert(value: Decimal, fromKey: string, toKey: string): Decimal
  convert(value: Maybe<Decimal>, fromKey: string, toKey: string): Decimal | undefined
  convert(value: Maybe<Decimal>, fromKey: string, toKey: string): Decimal | undefined {
    if (isAbsent(value)) return undefined
    return fromKey === toKey ? value : this.unit(toKey).fromBaseUnit(this.unit(fromKey).toBaseUnit(value))
  }

  /** In floating point, for charts. */
  convertNumber(value: number, fromKey: string, toKey: string): number
  convertNumber(value: Maybe<number>, fromKey: string, toKey: string): number | undefined
  convertNumber(value: Maybe<number>, fromKey: string, toKey: string): number | undefined {
    if (isAbsent(value)) return undefined
    return fromKey === toKey ? value : this.unit(toKey).fromBaseUnitNumber(this.unit(fromKey).toBaseUnitNumber(value))
  }

  /**
   * [sum, its unit]: the first unit of the kind among all that are named, even beside an absent amount. An amount in a
   * unit that only a newer app knows adds nothing, rather than failing the whole list it stands in.
   */
  addQuantity(...quantities: readonly (readonly [Maybe<Decimal>, Maybe<string>])[]): [Decimal, string] {
    const unitKey = this.firstUnitKey(...quantities.map(([, key]) => key)) ?? this.base.key
    const sum = quantities.reduce(
      (total, [value, key]) =>
        value && key && this.byKey[key] ? total.plus(this.convert(value, key, unitKey)) : total,
      Decimal(0),
    )
    return [sum, unitKey]
  }

  firstUnitKey(...keys: Maybe<string>[]): string | undefined {
    return this.allKeyz.find((key) => keys.includes(key))
  }

  /** The choices of a unit picker. */
  toData(): { label: string; value: string }[] {
    return this.all.map(({ key, label }) => ({ label, value: key }))
  }

  private unit(key: string): UnitItem {
    const unit = this.byKey[key]
    assert(unit, 'invalidArg', `'${key}' is no unit of ${this.key}`)
    return unit
  }
}

const floz = () => new UnitItem('FLOZ', { label: `fl${char.nnbsp}oz`, labelHeader: 'OZ', defaultDecimalPlaces: 1 })
const ml = () => new RatioConvert('ML', { label: 'mL', defaultDecimalPlaces: 0, ratioConvert: 29.5735295625 })

export const dose = new UnitTypeItem('dose', [
  new Nonconvertible('DROP', { label: 'drops', labelPlural: ['drops', 'drop'] }),
  new Nonconvertible('MG', { label: 'mg' }),
  new Nonconvertible('ML', { label: 'mL' }),
  new Nonconvertible('TAB', { label: 'tabs', labelPlural: ['tabs', 'tab'] }),
  new Nonconvertible('TSP', { label: 'tsp' }),
])
export const length = new UnitTypeItem('length', [
  new UnitItem('IN', { label: 'in', defaultDecimalPlaces: 1 }),
  new RatioConvert('CM', { label: 'cm', defaultDecimalPlaces: 1, ratioConvert: 2.54 }),
])
export const mass = new UnitTypeItem('mass', [
  new Pound('LB', { label: 'lb', defaultDecimalPlaces: 5 }),
  new RatioConvert('KG', { label: 'kg', defaultDecimalPlaces: 2, ratioConvert: 0.45359237 }),
])
export const temperature = new UnitTypeItem('temperature', [
  new UnitItem('F', { label: `${char.deg}F`, defaultDecimalPlaces: 1 }),
  new Celsius('C', { label: `${char.deg}C`, defaultDecimalPlaces: 1 }),
])
export const volume = new UnitTypeItem('volume', [floz(), ml()])
export const volumeDrink = new UnitTypeItem('volumeDrink', [
  floz(),
  ml(),
  new RatioConvert('GLASS', {
    label: 'glass',
    labelAbbreviated: false,
    labelPlural: ['glasses', 'glass'],
    defaultDecimalPlaces: 1,
    ratioConvert: 0.125,
  }),
])
export const glucose = new UnitTypeItem('glucose', [
  new UnitItem('MMOLL', { label: 'mmol/L', defaultDecimalPlaces: 1 }),
  new RatioConvert('MGDL', { label: 'mg/dL', defaultDecimalPlaces: 0, ratioConvert: 18.0182 }),
])
export const pressure = new UnitTypeItem('pressure', [
  new UnitItem('MMHG', { label: `mm${char.nnbsp}Hg`, defaultDecimalPlaces: 0 }),
])

const all = [dose, length, mass, temperature, volume, volumeDrink, glucose, pressure]

export const UnitType: EnumOf<UnitTypeItem> = {
  all,
  allKeyz: all.map((kind) => kind.key),
  byKey: dict(all.map((kind) => [kind.key, kind] as const)),
}
