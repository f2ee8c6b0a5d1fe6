import { memo } from 'react'
import { pickStyle } from '~/ui/style'
import { Body } from '~/ui/text'
import { type Ui, useUi } from '~/ui/uiConfig'
import { char } from '~/util/char'
import { Decimal } from '~/util/decimal'
import { InlineEditingField, type InlineEditingFieldProps } from '../field/InlineEditingField'
import type { ValueEditorProps } from '../protocol'
import { useFocusFollowsEditing } from '../text/useFocusFollowsEditing'
import { NumberInput, type NumberInputProps, type NumberStyle } from './NumberInput'
import type { Digits } from './numberText'

/** As much of a unit of measure as its editor shows. */
export interface EditorUnit {
  readonly label: string
  format(value: Decimal, theme?: Ui, options?: { maxFrac?: number }): string
}

export interface QuantityProps extends ValueEditorProps<Decimal>, Pick<NumberInputProps, 'inputAccessoryViewID'> {
  digits?: Digits
  /** "1,200" is twelve hundred. */
  thousands?: boolean
  /** Of the number while it is typed. */
  focusStyle?: NumberStyle
  unit?: EditorUnit | null
}
export interface QuantityEditorProps
  extends QuantityProps,
    Omit<InlineEditingFieldProps, keyof ValueEditorProps<Decimal> | 'children'> {}

/** A row for an exact amount, typed in place. */
export const QuantityEditor = memo(function QuantityEditor({
  defaultValue: _,
  digits = quantityDigits,
  focusStyle,
  inputAccessoryViewID,
  thousands,
  unit,
  value,
  ...field
}: QuantityEditorProps) {
  const ui = useUi()
  const { accessibilityLabel, label, onChange, style, testID } = field
  const focus = useFocusFollowsEditing(field)
  return (
    <InlineEditingField {...field} value={formatQuantity(value, unit, digits, ui)}>
      <NumberInput
        {...focus}
        accessibilityLabel={label ?? accessibilityLabel}
        digits={toTyped(digits, thousands)}
        focusStyle={[inlineFocusStyle(ui), focusStyle]}
        inputAccessoryViewID={inputAccessoryViewID}
        onChange={(text) => onChange?.(parseQuantity(text, ui))}
        style={[inlineStyle, style]}
        testID={testID}
        value={formatQuantity(value, null, digits, ui)}
      />
      {unit && <UnitLabel label={unit.label} style={pickStyle(style, 'text')} />}
    </InlineEditingField>
  )
})

export const quantityDigits: Digits = { maxFrac: 3, maxWhol: 4 }

/** One digit more than the largest amount has: a larger one stays as it was typed, and the check of its range says so. */
export const toTyped = (digits: Digits, thousands?: boolean): Digits => ({
  ...digits,
  maxWhol: (digits.maxWhol ?? Number.POSITIVE_INFINITY) + 1,
  thousands,
})

/** Null for an empty field, whose frame then invites to fill it. */
export function formatQuantity(
  value: Decimal | null | undefined,
  unit: EditorUnit | null | undefined,
  { maxFrac }: Digits,
  ui: Ui,
): string | null {
  if (!value) return null
  return unit ? unit.format(value, ui, { maxFrac }) : Decimal.format(value, { ...ui, maxFrac })
}

export const parseQuantity = (text: string | null, ui: Ui): Decimal | null =>
  text === null ? null : Decimal.parse(text, ui)

export function UnitLabel({ label, style }: { label: string; style?: object }) {
  return (
    <Body numberOfLines={1} style={[{ flexShrink: 0 }, style]}>
      {char.nnbsp + label}
    </Body>
  )
}

export const inlineStyle = { borderRadius: 6, paddingHorizontal: 6, paddingVertical: 4 } as const
export const inlineFocusStyle = (ui: Ui): NumberStyle => ({
  backgroundColor: ui.color.kuviBlueLight,
  color: ui.std.color.whiteSurface,
  placeholderColor: ui.std.color.whiteSurface50,
})
