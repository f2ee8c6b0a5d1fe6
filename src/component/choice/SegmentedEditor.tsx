import { tagSecret as markSecret } from '~/client/tag'
import { View } from '~/platform/ui'
import type { Style } from '~/ui/style'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import { LabeledRow, type LabeledRowProps } from '../basic/LabeledRow'
import type { ChoiceItem, ChoiceProps, ChoiceValue } from './data'
import { Segmented } from './Segmented'

export interface SegmentedEditorProps<V> extends ChoiceProps, Omit<LabeledRowProps, 'children'> {
  data: readonly ChoiceItem<V>[]
  value?: V | null
  onChange?: (value: V | null) => void
  /** Of the control. */
  segmentedStyle?: Style
}

/** A row with one of a few values; a press on the chosen one takes it away again. */
export function SegmentedEditor<V extends ChoiceValue>({
  accessibilityLabel,
  data,
  disabled,
  editing: _,
  onChange,
  onEditing,
  segmentedStyle,
  style,
  tagClickEdit,
  tagClick = tagClickEdit,
  tagSecret,
  value,
  ...row
}: SegmentedEditorProps<V>) {
  const ui = useUi()
  const { label, testID } = row
  const change = (next: V | null) => {
    if (disabled) return
    onEditing?.(true)
    onChange?.(next)
  }
  return (
    <TouchableView
      // pressing beside the control only closes the field that is open: nothing for keys and screen readers
      accessibilityRole="none"
      disabled={disabled || !onEditing}
      focusable={false}
      onPress={() => onEditing?.(true)}
      style={[{ backgroundColor: ui.color.whiteSurface }, style]}
      testID={testID && `${testID}!editor`}
    >
      <LabeledRow {...row}>
        <View ref={tagSecret ? markSecret : undefined} style={{ flexShrink: 1, minWidth: 160 }}>
          <Segmented
            accessibilityLabel={accessibilityLabel ?? label}
            data={data}
            disabled={disabled}
            onChange={change}
            onClear={() => change(null)}
            style={segmentedStyle}
            tagClick={tagClick}
            testID={testID}
            value={value}
          />
        </View>
      </LabeledRow>
    </TouchableView>
  )
}
