/** Pounds and ounces as two fields of one exact amount in pounds. Each keeps the other's part. */
import { Decimal } from '~/util/decimal'

type Value = Decimal | null | undefined

const OUNCES = 16
/** What the ounce field takes; sixteen would be the next pound. */
const MAX_OUNCES = '15.99'
const ounces = (value: Decimal) => value.clamp(0, MAX_OUNCES)

export const poundsOf = (value: Value): Decimal | null => value?.trunc() ?? null
export const ouncesOf = (value: Value): Decimal | null => (value ? ounces(value.ltrunc().times(OUNCES)) : null)

export const withPounds = (value: Value, pounds: Value): Decimal =>
  (pounds ?? Decimal(0)).trunc().plus(value?.ltrunc() ?? 0)
export const withOunces = (value: Value, typed: Value): Decimal =>
  (value?.trunc() ?? Decimal(0)).plus(ounces(typed ?? Decimal(0)).div(OUNCES))
