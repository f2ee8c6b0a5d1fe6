import { memo } from 'react'
import { Text } from '~/platform/ui'
import { TouchableView } from '~/ui/touchable'
import { type Ui, useUi } from '~/ui/uiConfig'
import { char } from '~/util/char'
import { Decimal } from '~/util/decimal'
import { InlineEditingField } from '../field/InlineEditingField'
import { useFocusFollowsEditing } from '../text/useFocusFollowsEditing'
import { ouncesOf, poundsOf, withOunces, withPounds } from './mass'
import { NumberInput, type NumberInputProps } from './NumberInput'
import {
  type EditorUnit,
  inlineFocusStyle,
  inlineStyle,
  parseQuantity,
  type QuantityEditorProps,
  UnitLabel,
} from './QuantityEditor'

export interface MassEditorProps extends QuantityEditorProps {
  unit: EditorUnit & { readonly key: string; readonly parts?: readonly { readonly label: string }[] }
  /** The ounces are the open field. */
  editingOz?: boolean
  onEditingOz?: (open: boolean) => void
}

/** A weight; in pounds it has a second field for the ounces. */
export const MassEditor = memo(function MassEditor({
  defaultValue: _,
  digits = massDigits,
  editing = false,
  editingOz = false,
  focusStyle,
  inputAccessoryViewID,
  onEditing,
  onEditingOz,
  unit,
  value,
  ...field
}: MassEditorProps) {
  const ui = useUi()
  const { accessibilityLabel, label, onChange, tagSecret, testID } = field
  const focus = useFocusFollowsEditing({ editing, onEditing: closingLate(onEditing), tagSecret })
  const focusOz = useFocusFollowsEditing({ editing: editingOz, onEditing: closingLate(onEditingOz), tagSecret })
  const pounds = unit.key === 'LB'
  const ounceLabel = unit.parts?.[1]?.label ?? ''

  const nameOf = (part: string) => [accessibilityLabel ?? label, part].filter(Boolean).join(' ') || undefined
  const number: NumberInputProps = {
    focusStyle: [inlineFocusStyle(ui), focusStyle],
    inputAccessoryViewID,
    style: inlineNumber(ui),
  }
  /** Each key changes its own part only, and an empty field that stays empty is no change. */
  const changePart = (set: typeof withPounds) => (text: string | null) => {
    if (value || text !== null) onChange?.(set(value, parseQuantity(text, ui)))
  }
  return (
    <InlineEditingField
      {...field}
      editing={editing || editingOz}
      onEditing={onEditing && ((open) => (editingOz ? onEditingOz?.(false) : onEditing(open)))}
      value={value ? unit.format(value, ui) : null}
    >
      <TouchableView
        focusable={false}
        onPress={editing ? undefined : () => onEditing?.(true)}
        accessibilityRole="none"
        style={group}
      >
        <NumberInput
          {...number}
          {...focus}
          accessibilityLabel={nameOf(unit.label)}
          digits={pounds ? { ...digits, maxFrac: 0 } : digits}
          onChange={pounds ? changePart(withPounds) : (text) => onChange?.(parseQuantity(text, ui))}
          testID={testID}
          value={Decimal.format(pounds ? poundsOf(value) : value, ui)}
        />
        <UnitLabel label={unit.label} />
      </TouchableView>
      {pounds && (
        <>
          <Text>{char.nbsp}</Text>
          <TouchableView
            focusable={false}
            onPress={editingOz ? undefined : () => onEditingOz?.(true)}
            accessibilityRole="none"
            style={group}
          >
            <NumberInput
              {...number}
              {...focusOz}
              accessibilityLabel={nameOf(ounceLabel)}
              digits={ounceDigits}
              onChange={changePart(withOunces)}
              testID={testID && `${testID}!oz`}
              value={Decimal.format(ouncesOf(value), ui)}
            />
            <UnitLabel label={ounceLabel} />
          </TouchableView>
        </>
      )}
    </InlineEditingField>
  )
})

/** The focus may be on its way to the other field, which can't take it once the row has closed. */
const closingLate = (onEditing: MassEditorProps['onEditing']) => (open: boolean) =>
  open ? onEditing?.(true) : setTimeout(() => onEditing?.(false), 0)

const massDigits = { maxFrac: 3, maxWhol: 3 }
const ounceDigits = { maxFrac: 2, maxWhol: 2 }
const group = { alignItems: 'center', alignSelf: 'stretch', flexDirection: 'row' } as const
const inlineNumber = (ui: Ui) => [
  inlineStyle,
  { color: ui.color.kuviBlueWhite, placeholderColor: ui.color.kuviBlueWhite },
]
