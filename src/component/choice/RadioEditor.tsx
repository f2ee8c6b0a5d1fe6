import { wrapTagClick } from '~/client/tag'
import type { Style } from '~/ui/style'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import { LabeledRow, type LabeledRowProps } from '../basic/LabeledRow'
import { type ChoiceProps, isOn } from './data'
import { RadioMark, type RadioMarkProps } from './RadioMark'

export interface RadioEditorProps
  extends ChoiceProps,
    Omit<LabeledRowProps, 'children'>,
    Pick<RadioMarkProps, 'hideAddIcon' | 'trackColor'> {
  value?: boolean | null
  defaultValue?: boolean | null
  onChange?: (value: boolean) => void
  /** Of the circle. */
  radioStyle?: Style
}

/** A row with a check circle. */
export function RadioEditor({
  accessibilityLabel,
  defaultValue,
  disabled,
  editing: _,
  hideAddIcon,
  onChange,
  onEditing,
  radioStyle,
  style,
  tagClickEdit,
  tagClick = tagClickEdit,
  tagSecret,
  trackColor,
  value,
  ...row
}: RadioEditorProps) {
  const ui = useUi()
  const on = isOn(value, defaultValue)
  const handlePress = wrapTagClick(tagClick, () => {
    onEditing?.(true)
    onChange?.(!on)
  })
  return (
    <TouchableView
      accessibilityLabel={accessibilityLabel}
      // several of them may be on at once
      accessibilityRole="checkbox"
      accessibilityState={{ checked: on }}
      disabled={disabled || (!onEditing && !onChange)}
      onPress={handlePress}
      style={[{ backgroundColor: ui.color.whiteSurface }, style]}
      testID={row.testID}
    >
      <LabeledRow {...row} fixedChildren>
        {(on || !disabled) && (
          <RadioMark
            disabled={disabled}
            hideAddIcon={hideAddIcon}
            style={radioStyle}
            tagSecret={tagSecret}
            trackColor={trackColor}
            value={on}
          />
        )}
      </LabeledRow>
    </TouchableView>
  )
}
