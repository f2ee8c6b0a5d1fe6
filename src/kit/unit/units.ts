/** Amounts of a record, each kept beside the key of the unit that it was typed in. */
import type { Track } from '~/commons/types'
import { isEqualOmit, isString } from '~/util/value'

type Named<Name extends string> = `${Name}UnitKey`
/** A field of records that has a unit, e.g. "weight". */
export type AmountName = {
  [Name in keyof Track & string]: Named<Name> extends keyof Track ? Name : never
}[keyof Track & string]
export type UnitName = Named<AmountName>
export type AmountForm = { [Name in AmountName | UnitName]?: Track[Name] | null }

export const unitNameOf = (name: AmountName): UnitName => `${name}UnitKey`
/** Under which the user's last choice is kept, e.g. "GROW_weightUnit". */
export const unitConfigKey = (trackTypeKey: string, name: string): string => `${trackTypeKey}_${name}Unit`

/** Starts the form with the units that the user chose last, else with those of the entry before. */
export function applyLastUnits<Form extends AmountForm>(
  form: Form,
  trackTypeKey: string,
  names: readonly AmountName[],
  config: { readonly [key: string]: unknown } | null | undefined,
  previous?: AmountForm | null,
): Form {
  const units: AmountForm = form
  for (const name of names) {
    const unitKey = config?.[unitConfigKey(trackTypeKey, name)] || previous?.[unitNameOf(name)]
    if (isString(unitKey)) units[unitNameOf(name)] = unitKey
  }
  return form
}

/** Whether closing the form would lose anything. A unit without an amount is nothing to lose. */
export function hasAmountChanges(form: AmountForm, initialForm: AmountForm, names: readonly AmountName[]): boolean {
  const isOtherUnit = (name: AmountName) => (form[unitNameOf(name)] ?? null) !== (initialForm[unitNameOf(name)] ?? null)
  return !isEqualOmit(form, initialForm, names.map(unitNameOf)) || names.some((name) => form[name] && isOtherUnit(name))
}
