import type { ComponentType } from 'react'
import { type AmountName, unitNameOf } from '~/commons/fields'
import type { UnitTypeItem } from '~/commons/unit'
import {
  type FormFields,
  LengthEditor,
  MassEditor,
  QuantityEditor,
  type QuantityEditorProps,
  SelectIav,
  VolumeEditor,
} from '~/component'
import { quantityDigits } from '~/component/number/QuantityEditor'
import type { Decimal } from '~/util/decimal'
import { upperFirst } from '~/util/text'
import { type AmountForm, convertFigure, unitConfigKey } from './units'

type Taken = 'editing' | 'error' | 'inputAccessoryViewID' | 'onChange' | 'onEditing' | 'unit' | 'value'

/** What an amount takes from its editor. */
interface AmountFields extends Pick<FormFields<AmountForm>, 'editing' | 'errors' | 'merge' | 'onEditing' | 'tag'> {
  form: AmountForm
  /** Under which the chosen unit is kept for the next entry. */
  trackTypeKey: string
  onChange_localActivityConfig?: (patch: { [key: string]: string }) => unknown
}

export interface AmountEditorProps extends Omit<QuantityEditorProps, Taken> {
  editor: AmountFields
  /** The field, e.g. "weight"; its unit stands in "weightUnitKey". */
  name: AmountName
  /** The units to choose from. */
  unitType: UnitTypeItem
  /** The unit that is shown while the form has none, e.g. that of another amount. */
  defaultUnitKey?: string | null
  /** Amounts that are always in the same unit as this one. */
  sameUnit?: readonly AmountName[]
  /** Names the kept unit, when several amounts share it. */
  unitConfigName?: string
  /** With a button that empties the field. */
  clearable?: boolean
  /** Pounds are typed as one number, without a field for the ounces. */
  singleField?: boolean
  /** The amount was typed; what is merged here belongs to the same change. */
  onType?: () => void
}

/** An amount with its unit, which is chosen above the keyboard. `<AmountEditor editor={editor} name="weight" … />` */
export function AmountEditor({
  clearable,
  defaultUnitKey,
  editor,
  name,
  onType,
  sameUnit = [],
  singleField,
  unitConfigName = name,
  unitType,
  ...row
}: AmountEditorProps) {
  const { editing, errors, form, merge, onChange_localActivityConfig, onEditing, tag, trackTypeKey } = editor
  const { all, base, byKey, key: kind } = unitType
  // a unit that only a newer app knows can't be shown
  const unit = byKey[form[unitNameOf(name)] ?? ''] ?? byKey[defaultUnitKey ?? ''] ?? base
  const barID = `Select${upperFirst(name)}UnitIav`
  const ounces = `${name}Oz`
  const withOunces = kind === 'mass' && !singleField
  const roundIn = (unitKey: string) => (value: Decimal) =>
    withOunces && unitKey === 'LB' ? toOunces(value) : value.round(row.digits?.maxFrac ?? quantityDigits.maxFrac)

  /**
   * What was typed just now keeps its figure: 120 becomes 120 mL when somebody notices the wrong unit. An amount that was there
   * before is converted, as is one of pounds and ounces. A pumping has both sides in one unit.
   */
  const chooseUnit = (unitKey: string | null) => {
    if (unitKey === null) return
    const patch: AmountForm = {}
    for (const each of [name, ...sameUnit]) {
      const value = form[each]
      patch[unitNameOf(each)] = unitKey
      if (!value) continue
      const figure = typed.get(value)
      const toField = figure ? () => figure : roundIn(unitKey)
      patch[each] = convertFigure(unitType, [value, form[unitNameOf(each)]], unitKey, toField)
      // or it would go on showing the pounds
      if (figure === null && editing[each]) onEditing(each)(false)
    }
    merge(patch)
    onChange_localActivityConfig?.({ [unitConfigKey(trackTypeKey, unitConfigName)]: unitKey })
    // kilograms have no ounces: typing goes on in the field that remains
    if (editing[ounces]) onEditing(name)(true)
  }
  const clear = () => {
    merge({ [name]: null })
    onEditing(name)(false)
    onEditing(ounces)(false)
  }
  const field = {
    tagClickEdit: tag(name),
    testID: name,
    ...row,
    editing: editing[name] === true,
    error: errors[name],
    inputAccessoryViewID: barID,
    onChange(value: Decimal | null, figure: Decimal | null = value) {
      if (value) typed.set(value, figure)
      // in one change: an amount never stands in the form without the unit on screen
      merge({ [name]: value, [unitNameOf(name)]: unit.key })
      onType?.()
    },
    onEditing: onEditing(name),
    unit,
    value: form[name],
  }
  const Editor = editors[kind] ?? QuantityEditor
  return (
    <>
      {withOunces ? (
        <MassEditor {...field} editingOz={editing[ounces] === true} onEditingOz={onEditing(ounces)} unit={unit} />
      ) : (
        <Editor {...field} />
      )}
      <SelectIav
        accessibilityLabel="Unit"
        data={all.length > 1 ? unitType.toData() : []}
        nativeID={barID}
        onChange={chooseUnit}
        onClear={clearable ? clear : undefined}
        tagClick="unit_keyboard"
        value={unit.key}
      />
    </>
  )
}

/**
 * The amounts that were typed since the app has started, as opposed to those that were loaded, each with the figure that was typed;
 * null for a weight in pounds and ounces.
 */
const typed = new WeakMap<Decimal, Decimal | null>()
/** To the hundredth, which is what their field takes. */
const toOunces = (pounds: Decimal) => pounds.times(16).round(2).div(16)
/** By the kind of unit, where it isn't any number. */
const editors: { readonly [kind: string]: ComponentType<QuantityEditorProps> | undefined } = {
  length: LengthEditor,
  volume: VolumeEditor,
  volumeDrink: VolumeEditor,
}
