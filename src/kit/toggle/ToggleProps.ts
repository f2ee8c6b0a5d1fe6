import type { Style } from '~/ui/style'
import type { TouchableViewProps } from '~/ui/touchable'

/** What looks different while a toggle is on and while it is off. */
export type ByState<T> = { readonly true?: T; readonly false?: T }
export const byState = <T>(variants: ByState<T> | undefined, on: boolean): T | undefined =>
  variants?.[on ? 'true' : 'false']

/** A toggle holds no state: it reports the opposite of its value. */
export interface ToggleProps extends Omit<TouchableViewProps, 'children' | 'onPress' | 'style'> {
  value?: boolean | null
  onChange?: (value: boolean) => void
  label?: string
  valueStyle?: ByState<Style>
}

export const toTouchable = ({ label, onChange, value, valueStyle: _, ...props }: ToggleProps): TouchableViewProps => ({
  accessibilityLabel: label?.replace(/\s+/g, ' '),
  // whether several may be on is the editor's matter
  accessibilityRole: 'checkbox',
  accessibilityState: { checked: value === true },
  ...props,
  onPress: onChange && (() => onChange(!value)),
})
