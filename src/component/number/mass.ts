/** Pounds and ounces as two fields of one exact amount in pounds. Each keeps the other's part. */
import { toPoundsAndOunces } from '~/commons/unit'
import { Decimal } from '~/util/decimal'

type Value = Decimal | null | undefined

const OUNCES = 16

export const poundsOf = (value: Value): Decimal | null => (value ? toPoundsAndOunces(value)[0] : null)
export const ouncesOf = (value: Value): Decimal | null => (value ? toPoundsAndOunces(value)[1] : null)

/** Pounds with a fraction say it all: "8.5" is 8 lb 8 oz, whatever the ounces were. */
export const hasOunces = (pounds: Value): boolean => Boolean(pounds && !pounds.eq(pounds.trunc()))

export function withPounds(value: Value, typed: Value): Decimal {
  const pounds = typed ?? Decimal(0)
  return value && !hasOunces(typed) ? pounds.plus(value).minus(toPoundsAndOunces(value)[0]) : pounds
}
/** Sixteen ounces and more add to the pounds. */
export const withOunces = (value: Value, typed: Value): Decimal =>
  (poundsOf(value) ?? Decimal(0)).plus((typed ?? Decimal(0)).div(OUNCES))
