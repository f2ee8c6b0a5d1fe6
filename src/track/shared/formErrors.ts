import type { Decimal, DecimalInput } from '~/util/decimal'
import type { FormErrorMap } from '~/util/formError'

/** All errors, a later one replacing an earlier one of the same field; nothing when the form can be saved. */
export function joinErrors(...maps: (FormErrorMap | undefined)[]): FormErrorMap | undefined {
  const errors = maps.flatMap((map) => Object.entries(map ?? {})).filter(([, code]) => code !== undefined)
  return errors.length > 0 ? Object.fromEntries(errors) : undefined
}

/** Both bounds are allowed, and so is an absent value. */
export const rangeError = (value: Decimal | undefined, low: DecimalInput, high: DecimalInput): string | undefined =>
  value && (value.lt(low) || value.gt(high)) ? 'outOfRange' : undefined

export const volumeError = (value: Decimal | undefined): string | undefined => rangeError(value, 0, '9999.999')
export const temperatureError = (value: Decimal | undefined): string | undefined => rangeError(value, '0.01', '999.99')
export const requiredText = (text: string | undefined): string | undefined => (text?.trim() ? undefined : 'required')
