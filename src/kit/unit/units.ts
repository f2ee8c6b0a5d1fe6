/** Amounts of a record, each kept beside the key of the unit that it was typed in. */
import { type AmountName, type UnitName, unitNameOf } from '~/commons/fields'
import type { Track } from '~/commons/types'
import { UnitType, type UnitTypeItem } from '~/commons/unit'
import type { Decimal } from '~/util/decimal'
import { isEqualOmit, isString } from '~/util/value'

export type AmountForm = { [Name in AmountName | UnitName]?: Track[Name] | null }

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

/** For what an entry lacks, the units that it has already: whoever adds a head size to a height in centimetres goes on in those. */
export function inUnitsOf(entry: AmountForm, defaults: AmountForm): AmountForm {
  const present = Object.entries(entry).flatMap(([name, unitKey]) =>
    name.endsWith('UnitKey') && entry[name.slice(0, -'UnitKey'.length) as AmountName] ? [String(unitKey)] : [],
  )
  const alike = (unitKey: unknown) =>
    present.find((each) => UnitType.all.some(({ byKey }) => byKey[each] && byKey[String(unitKey)]))
  return Object.fromEntries(
    Object.entries(defaults).map(([name, value]) => [name, (name.endsWith('UnitKey') && alike(value)) || value]),
  )
}

/** For each converted amount, the one that it was made from: whoever goes back to the old unit gets the exact figure again. */
const origins = new WeakMap<Decimal, readonly [value: Decimal, unitKey: string]>()

/** The same amount in another unit, as its field is to have it. An amount without a known unit stays as it is. */
export function convertFigure(
  kind: UnitTypeItem,
  [value, fromKey]: readonly [value: Decimal, unitKey: string | null | undefined],
  toKey: string,
  toField: (value: Decimal) => Decimal,
): Decimal {
  if (!fromKey || !kind.byKey[fromKey]) return value
  const origin = origins.get(value) ?? ([value, fromKey] as const)
  if (origin[1] === toKey) return origin[0]
  const converted = toField(kind.convert(...origin, toKey))
  origins.set(converted, origin)
  return converted
}

/** Whether closing the form would lose anything. A unit without an amount is nothing to lose. */
export function hasAmountChanges(form: AmountForm, initialForm: AmountForm, names: readonly AmountName[]): boolean {
  const isOtherUnit = (name: AmountName) => (form[unitNameOf(name)] ?? null) !== (initialForm[unitNameOf(name)] ?? null)
  return !isEqualOmit(form, initialForm, names.map(unitNameOf)) || names.some((name) => form[name] && isOtherUnit(name))
}
