import type { AccessibilityProps, StyleProp, ViewStyle } from 'react-native'
import { createElement } from './element'

export interface SwitchProps extends AccessibilityProps {
  value?: boolean
  onValueChange?: (value: boolean) => void
  disabled?: boolean
  trackColor?: { false?: string; true?: string }
  thumbColor?: string
  /** "none" for a switch in a pressable row, which toggles it: otherwise one press would count for both. */
  pointerEvents?: 'none' | 'auto'
  style?: StyleProp<ViewStyle>
  testID?: string
}

/** A checkbox of the page in the phone's form, so that keys and screen readers know it. */
export function Switch({
  value = false,
  onValueChange,
  disabled,
  trackColor,
  thumbColor,
  pointerEvents,
  style,
  accessibilityLabel,
  testID,
}: SwitchProps) {
  return createElement('input', {
    type: 'checkbox',
    role: 'switch',
    checked: value,
    disabled,
    testID,
    'aria-label': accessibilityLabel,
    dataSet: { uiswitch: '' },
    onChange: ({ target }: { target: HTMLInputElement }) => onValueChange?.(target.checked),
    // the row around it is another control
    onClick: (event: Event) => event.stopPropagation(),
    style: [
      { '--ui-off': trackColor?.false, '--ui-on': trackColor?.true, '--ui-thumb': thumbColor, pointerEvents },
      style,
    ],
  })
}
