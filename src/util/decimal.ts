import Big from 'big.js'
import type { NumberLocale } from './format/locale'
import { isAbsent, isPresent, type Maybe } from './maybe'

// 40 places keep a value exact through a conversion to another unit and back
Big.DP = 40

export type DecimalInput = DecimalValue | number | string

export interface DecimalOptions {
  /** The most digits after the separator; the rest is rounded away. */
  maxFrac?: number
  /** False also reads texts that somebody is still typing: "5.", ".5", "1,234.5". */
  strict?: boolean
  locale?: NumberLocale
}

/** An exact decimal number: 0.1 + 0.2 is 0.3. Values never change, and equal values are deeply equal. */
class DecimalValue {
  readonly big: Big

  constructor(value: Big | DecimalInput) {
    const big = toBig(value)
    // minus zero would not equal zero
    this.big = big.s < 0 && big.eq(0) ? big.abs() : big
  }

  plus(other: DecimalInput): DecimalValue {
    return new DecimalValue(this.big.plus(toBig(other)))
  }
  minus(other: DecimalInput): DecimalValue {
    return new DecimalValue(this.big.minus(toBig(other)))
  }
  times(other: DecimalInput): DecimalValue {
    return new DecimalValue(this.big.times(toBig(other)))
  }
  div(other: DecimalInput): DecimalValue {
    return new DecimalValue(this.big.div(toBig(other)))
  }
  pow(exponent: number): DecimalValue {
    return new DecimalValue(this.big.pow(exponent))
  }
  abs(): DecimalValue {
    return new DecimalValue(this.big.abs())
  }
  /** Rounded to that many digits after the point, halves away from zero. */
  round(places = 0): DecimalValue {
    return new DecimalValue(this.big.round(places, Big.roundHalfUp))
  }
  /** The whole part, toward zero. */
  trunc(): DecimalValue {
    return new DecimalValue(this.big.round(0, Big.roundDown))
  }
  /** The fraction part: the value less its whole part. */
  ltrunc(): DecimalValue {
    return this.minus(this.trunc())
  }
  floor(): DecimalValue {
    const whole = this.trunc()
    return whole.gt(this) ? whole.minus(1) : whole
  }
  ceil(): DecimalValue {
    const whole = this.trunc()
    return whole.lt(this) ? whole.plus(1) : whole
  }
  /** The value times 10 to the power of n. */
  lshift10(n: number): DecimalValue {
    return n < 0 ? this.div(new Big(10).pow(-n).toFixed()) : this.times(new Big(10).pow(n).toFixed())
  }
  clamp(low: DecimalInput, high: DecimalInput): DecimalValue {
    return this.lt(low) ? new DecimalValue(low) : this.gt(high) ? new DecimalValue(high) : this
  }
  /** How many digits stand after the point. */
  get decimalPlaces(): number {
    return Math.max(0, this.big.c.length - 1 - this.big.e)
  }

  eq(other: DecimalInput | null | undefined): boolean {
    return isPresent(other) && this.big.eq(toBig(other))
  }
  lt(other: DecimalInput): boolean {
    return this.big.lt(toBig(other))
  }
  lte(other: DecimalInput): boolean {
    return this.big.lte(toBig(other))
  }
  gt(other: DecimalInput): boolean {
    return this.big.gt(toBig(other))
  }
  gte(other: DecimalInput): boolean {
    return this.big.gte(toBig(other))
  }

  toNumber(): number {
    return Number(this.big.toFixed())
  }
  valueOf(): number {
    return this.toNumber()
  }
  /** Never in exponent form: this text is what gets stored. */
  toString(): string {
    return this.big.toFixed()
  }
  toJSON(): string {
    return this.toString()
  }
}

const toBig = (value: Big | DecimalInput): Big => (value instanceof DecimalValue ? value.big : new Big(value))

/** num × 10^-exp */
const fromNumExp = (num: number, exp: number): DecimalValue => new DecimalValue(num).lshift10(-exp)

/** [num, exp] with value = num × 10^-exp and exp ≥ 0 */
function toNumExp(value: DecimalValue): [number, number]
function toNumExp(value: Maybe<DecimalValue>): [number, number] | undefined
function toNumExp(value: Maybe<DecimalValue>): [number, number] | undefined {
  if (isAbsent(value)) return undefined
  const exp = value.decimalPlaces
  return [value.lshift10(exp).toNumber(), exp]
}

/** The text of the value with the locale's separator, without groups, so that a field can be filled with it. */
function format(value: Maybe<DecimalInput>, { maxFrac, locale }: DecimalOptions = {}): string {
  if (isAbsent(value)) return ''
  const exact = new DecimalValue(value)
  const text = (maxFrac === undefined ? exact : exact.round(maxFrac)).toString()
  return text.replace('.', locale?.numberDecimal || '.')
}

/** The value of a typed text; fails when it can't be read. */
function parse(text: string, { strict = true, locale }: DecimalOptions = {}): DecimalValue {
  const separator = locale?.numberDecimal || '.'
  const plain = strict ? text : text.replace(/\s/g, '').replaceAll(separator === '.' ? ',' : '.', '')
  const dotted = plain.replace(separator, '.')
  if (!(strict ? /^-?\d+(\.\d+)?$/ : /^[-+]?(\d+\.?\d*|\.\d+)$/).test(dotted))
    throw new Error(`invalid decimal '${text}'`)
  return new DecimalValue(
    dotted
      .replace(/^\+/, '')
      .replace(/^(-?)\./, '$10.')
      .replace(/\.$/, ''),
  )
}

/** Equality that also takes absent values, which equal only each other. */
const eq = (a: Maybe<DecimalInput>, b: Maybe<DecimalInput>): boolean =>
  isAbsent(a) || isAbsent(b) ? isAbsent(a) && isAbsent(b) : new DecimalValue(a).eq(b)

const is = (value: unknown): value is DecimalValue => value instanceof DecimalValue

export type Decimal = DecimalValue
/** `Decimal("2.54")`, without `new`. */
export const Decimal = Object.assign((value: DecimalInput): DecimalValue => new DecimalValue(value), {
  fromNumExp,
  toNumExp,
  format,
  parse,
  eq,
  is,
})
