import type { UnitTypeItem } from '~/commons/unit'
import {
  LengthEditor,
  MassEditor,
  type QuantityEditorProps,
  SelectIav,
  type useFormFields,
  VolumeEditor,
} from '~/component'
import type { Decimal } from '~/util/decimal'
import { type AmountForm, type AmountName, unitConfigKey, unitNameOf } from './units'

type Fields = ReturnType<typeof useFormFields>
type Taken = 'editing' | 'error' | 'inputAccessoryViewID' | 'onChange' | 'onEditing' | 'unit' | 'value'

export interface AmountEditorProps
  extends Omit<QuantityEditorProps, Taken>,
    Pick<Fields, 'editing' | 'errors' | 'onEditing'> {
  /** The field, e.g. "weight"; its unit stands in "weightUnitKey". */
  name: AmountName
  /** The units to choose from. */
  unitType: UnitTypeItem
  /** The unit that is shown while the form has none, e.g. that of another amount. */
  defaultUnitKey?: string | null
  form: AmountForm
  merge(patch: AmountForm): void
  /** Amounts that are always in the same unit as this one. */
  sameUnit?: readonly AmountName[]
  /** Under which the chosen unit is kept for the next entry. */
  trackTypeKey: string
  /** Names the kept unit, when several amounts share it. */
  unitConfigName?: string
  onChange_localActivityConfig?: (patch: { [key: string]: string }) => unknown
  /** With a button that empties the field. */
  clearable?: boolean
}

/** An amount with its unit, which is chosen above the keyboard. `<AmountEditor {...useFormFields(props)} form={form} name="weight" … />` */
export function AmountEditor({
  clearable,
  defaultUnitKey,
  editing,
  errors,
  form,
  merge,
  name,
  onChange_localActivityConfig,
  onEditing,
  sameUnit = [],
  trackTypeKey,
  unitConfigName = name,
  unitType,
  ...row
}: AmountEditorProps) {
  const { all, base, byKey, key: kind } = unitType
  // a unit that only a newer app knows can't be shown
  const unit = byKey[form[unitNameOf(name)] ?? ''] ?? byKey[defaultUnitKey ?? ''] ?? base
  const barID = `Select${name.charAt(0).toUpperCase()}${name.slice(1)}UnitIav`
  const ounces = `${name}Oz`

  const chooseUnit = (unitKey: string | null) => {
    if (unitKey === null) return
    merge(Object.fromEntries([name, ...sameUnit].map((each) => [unitNameOf(each), unitKey])))
    onChange_localActivityConfig?.({ [unitConfigKey(trackTypeKey, unitConfigName)]: unitKey })
  }
  const clear = () => {
    merge({ [name]: null })
    onEditing(name)(false)
    onEditing(ounces)(false)
  }
  const field = {
    testID: name,
    ...row,
    editing: editing[name] === true,
    error: errors[name],
    inputAccessoryViewID: barID,
    // in one change: an amount never stands in the form without the unit on screen
    onChange: (value: Decimal | null) => merge({ [name]: value, [unitNameOf(name)]: unit.key }),
    onEditing: onEditing(name),
    unit,
    value: form[name],
  }
  const Editor = kind === 'length' ? LengthEditor : VolumeEditor
  return (
    <>
      {kind === 'mass' ? (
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
