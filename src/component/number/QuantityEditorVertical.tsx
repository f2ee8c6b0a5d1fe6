/*
 * Shows an amount in large digits beside its unit and lets it be typed in place. The amount goes
 * to NumberInput as text through formatQuantity, without the unit, and a change comes back through
 * parseQuantity, so the owner's onChange gets a Decimal or null. Being open is the owner's state:
 * `editing` makes the number focusable and adds the frame's focus look. Styles from the caller are
 * first split between digits and frame.
 */
import { memo } from 'react'
import { Text, type TextStyle, View } from '~/platform/ui'
import { flattenStyle, partitionStyle, type Style } from '~/ui/style'
import { useUi } from '~/ui/uiConfig'
import { char } from '~/util/char'
import type { Decimal } from '~/util/decimal'
import { VerticalEditingField, type VerticalEditingFieldProps } from '../field/VerticalEditingField'
import { withTagClickEdit } from '../field/withTagClickEdit'
import type { ValueEditorProps } from '../protocol'
import { useFocusFollowsEditing } from '../text/useFocusFollowsEditing'
import { NumberInput, type NumberInputProps, type NumberStyle } from './NumberInput'
import { formatQuantity, parseQuantity, type QuantityProps, quantityDigits, toTyped } from './QuantityEditor'

/**
 * One `style` serves digits and frame here, so the frame's own `style` is left out of the props.
 * `tagClickEdit` has to be dropped from both parents, or it would come back through the other.
 */
export interface QuantityEditorVerticalProps
  extends Omit<QuantityProps, 'tagClickEdit'>,
    Pick<NumberInputProps, 'maxFontSizeMultiplier'>,
    Omit<VerticalEditingFieldProps, keyof ValueEditorProps<Decimal> | 'children' | 'style'> {
  style?: NumberStyle
  unitStyle?: Style
}

/**
 * `value` and `defaultValue` are taken out before `field` is spread, so the frame isn't given the
 * amount.
 */
const QuantityEditorVerticalBase = memo(function QuantityEditorVerticalBase({
  defaultValue: _,
  digits = quantityDigits,
  focusStyle,
  inputAccessoryViewID,
  maxFontSizeMultiplier,
  style,
  thousands,
  unit,
  unitStyle,
  value,
  ...field
}: QuantityEditorVerticalProps) {
  const ui = useUi()
  const { accessibilityLabel, editing, label, onChange, testID } = field
  const focus = useFocusFollowsEditing(field)
  const { color } = ui
  const [numberStyle, frameStyle] = splitStyle(style)
  // The digits' half goes to NumberInput as its focusStyle, while the frame's half is added only
  // while `editing` is true.
  const [numberFocusStyle, frameFocusStyle] = splitStyle(focusStyle)
  // Both copies of the unit share this look: another font size in one of them would move the
  // number off the middle.
  const unitLook = [
    { color: color.kuviBlueWhite, flexShrink: 0, fontFamily: ui.fontFamily.serif, fontSize: 13 },
    unitStyle,
  ]
  const unitText = unit ? char.nnbsp + unit.label : null
  return (
    <VerticalEditingField
      {...field}
      style={[{ backgroundColor: color.whiteSurface }, frameStyle, editing && frameFocusStyle]}
    >
      <View style={row}>
        {unitText && (
          // as wide as the unit on the other side, so that the number stands in the middle; it gives way first
          <Text aria-hidden numberOfLines={1} style={[unitLook, { flexShrink: 1000, opacity: 0 }]}>
            {unitText}
          </Text>
        )}
        <NumberInput
          {...focus}
          accessibilityLabel={accessibilityLabel ?? label}
          adjustsFontSizeToFit
          digits={toTyped(digits, thousands)}
          // a closed field is one button: the keyboard opens it by that
          focusable={editing === true}
          focusStyle={[
            { backgroundColor: 'transparent', color: color.kuviBlueWhite, placeholderColor: color.grayMedium },
            numberFocusStyle,
          ]}
          inputAccessoryViewID={inputAccessoryViewID}
          maxFontSizeMultiplier={maxFontSizeMultiplier}
          onChange={(text) => onChange?.(parseQuantity(text, ui))}
          style={[
            largeDigits,
            { flexShrink: 1 },
            { color: color.kuviBlueWhite, fontFamily: ui.fontFamily.sansSerifLt, placeholderColor: color.grayMedium },
            numberStyle,
          ]}
          testID={testID}
          value={formatQuantity(value, null, digits, ui)}
        />
        {unitText && (
          <Text numberOfLines={1} style={unitLook}>
            {unitText}
          </Text>
        )}
      </View>
    </VerticalEditingField>
  )
})

/** An amount in large digits above its label. */
export const QuantityEditorVertical = withTagClickEdit(QuantityEditorVerticalBase)

/** What concerns the digits, and the rest. */
function splitStyle(style: NumberStyle): [NumberStyle, Style] {
  // Taken out before the partition and given back to the digits' half, the placeholder colour
  // can't end up on the frame. No style at all counts as an empty one.
  const { placeholderColor, ...look } = (flattenStyle(style) ?? {}) as { placeholderColor?: string } & object
  const [text, rest] = partitionStyle(look, 'text')
  return [placeholderColor ? { ...text, placeholderColor } : text, rest]
}

const row = {
  alignItems: 'baseline',
  flexDirection: 'row',
  justifyContent: 'center',
  maxWidth: '100%',
  minHeight: 58,
} as const
/**
 * Stands first in the number's style list, so a caller's fontSize wins over the 48.
 */
export const largeDigits = { fontSize: 48, fontWeight: '200' } satisfies TextStyle
