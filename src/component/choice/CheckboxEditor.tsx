import { tagSecret as markSecret, wrapTagClick } from '~/client/tag'
import { View, type ViewStyle } from '~/platform/ui'
import { partitionStyle } from '~/ui/style'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import { LabeledRow, type LabeledRowProps } from '../basic/LabeledRow'
import { shadow } from '../basic/shadow'
import { type ChoiceProps, isOn, type TrackColor } from './data'

export interface CheckboxEditorProps extends ChoiceProps, Omit<LabeledRowProps, 'children'> {
  value?: boolean | null
  defaultValue?: boolean | null
  onChange?: (value: boolean) => void
  trackColor?: Partial<TrackColor>
  thumbColor?: string
}

/** A row with a switch. The whole row is the switch, for fingers as well as for screen readers. */
export function CheckboxEditor({
  accessibilityLabel,
  defaultValue,
  disabled,
  editing: _,
  onChange,
  onEditing,
  style,
  tagClickEdit,
  tagClick = tagClickEdit,
  tagSecret,
  thumbColor,
  trackColor,
  value,
  ...row
}: CheckboxEditorProps) {
  const ui = useUi()
  const on = isOn(value, defaultValue)
  const [outer, inner] = partitionStyle(style, 'outer')
  const handlePress = wrapTagClick(tagClick, () => {
    if (disabled) return
    onEditing?.(true)
    onChange?.(!on)
  })
  const track = { true: ui.color.kuviBlueLight, false: ui.color.grayMedium, ...trackColor }
  return (
    <TouchableView
      accessibilityLabel={accessibilityLabel}
      accessibilityRole="switch"
      accessibilityState={{ checked: on, disabled: disabled === true }}
      disabled={!onEditing && !onChange}
      onPress={handlePress}
      style={[{ backgroundColor: ui.color.whiteSurface }, outer]}
      testID={row.testID}
    >
      <LabeledRow {...row} fixedChildren={row.fixedChildren ?? true} style={inner}>
        <View
          ref={tagSecret ? markSecret : undefined}
          style={[slot, { backgroundColor: on ? track.true : track.false, opacity: disabled || !onChange ? 0.4 : 1 }]}
        >
          <View
            style={[
              thumb,
              shadow(ui, 0.25, 1, 2),
              { backgroundColor: thumbColor ?? ui.std.color.whiteSurface, transform: [{ translateX: on ? 20 : 0 }] },
            ]}
          />
        </View>
      </LabeledRow>
    </TouchableView>
  )
}

const slot = {
  borderRadius: 16,
  height: 31,
  padding: 2,
  width: 51,
  transitionDuration: '150ms',
  transitionProperty: 'background-color',
} as ViewStyle
const thumb = {
  borderRadius: 14,
  height: 27,
  width: 27,
  transitionDuration: '150ms',
  transitionProperty: 'transform',
} as ViewStyle
