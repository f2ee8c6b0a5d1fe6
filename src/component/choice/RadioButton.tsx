import { memo } from 'react'
import { TouchableView, type TouchableViewProps } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import { type RadioMarkProps, radioLook } from './RadioMark'

export interface RadioButtonProps
  extends Omit<TouchableViewProps, 'onPress' | 'disabled'>,
    Pick<RadioMarkProps, 'hideAddIcon' | 'trackColor'> {
  value?: boolean
  disabled?: boolean
  onChange?: (value: boolean) => void
}

/** A round check button, for tiles and lists. */
export const RadioButton = memo(function RadioButton({
  accessibilityState,
  disabled,
  hideAddIcon,
  onChange,
  style,
  trackColor,
  value = false,
  ...props
}: RadioButtonProps) {
  const ui = useUi()
  const { icon, look } = radioLook(ui, { value, disabled, hideAddIcon, trackColor })
  return (
    <TouchableView
      accessibilityRole="radio"
      hitSlop={7}
      {...props}
      accessibilityState={{ checked: value, ...accessibilityState }}
      disabled={disabled || !onChange}
      onPress={() => onChange?.(!value)}
      style={[look, value && { touchColor: ui.color.whiteSurface50, touchForeground: true }, style]}
    >
      {icon}
    </TouchableView>
  )
})
