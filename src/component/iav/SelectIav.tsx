import { View } from '~/platform/ui'
import { DismissKeyboardButton, IavButton, InputAccessoryView, type InputAccessoryViewProps } from '~/ui/keyboardIav'
import type { Style } from '~/ui/style'
import { useUi } from '~/ui/uiConfig'
import type { ChoiceValue } from '../choice/data'
import { Segmented, type SegmentedProps } from '../choice/Segmented'

export interface SelectIavProps<V>
  extends Omit<InputAccessoryViewProps, 'nativeID' | 'children'>,
    Pick<SegmentedProps<V>, 'accessibilityLabel' | 'data' | 'value' | 'labelClear' | 'tagClick'> {
  nativeID?: string | null
  onChange?: (value: V | null) => void
  /** The choice can be taken away again. */
  allowEmpty?: boolean
  /** Empties the field; its button shows only with it. */
  onClear?: () => void
  segmentedStyle?: Style
}

/** A choice above the keyboard, e.g. the unit of the amount that is being typed. */
export function SelectIav<V extends ChoiceValue>({
  accessibilityLabel,
  allowEmpty = false,
  data,
  labelClear,
  nativeID,
  onChange,
  onClear,
  segmentedStyle,
  tagClick,
  value,
  ...bar
}: SelectIavProps<V>) {
  const ui = useUi()
  return (
    <InputAccessoryView {...bar} nativeID={nativeID || SelectIav.nativeID}>
      <Segmented
        accessibilityLabel={accessibilityLabel}
        data={data}
        equalWidthItems={false}
        labelClear={labelClear}
        onChange={onChange}
        onClear={allowEmpty ? () => onChange?.(null) : undefined}
        // light in both themes: a wrong unit is a wrong dose
        selectedStyle={{ backgroundColor: ui.std.color.whiteSurface, color: ui.std.color.kuviBlueWhite }}
        style={[
          {
            marginVertical: 6,
            backgroundColor: ui.color.kuviBlueLight,
            color: ui.std.color.whiteSurface,
            minHeight: 28,
          },
          segmentedStyle,
        ]}
        tagClick={tagClick}
        value={value}
      />
      <View style={{ flex: 1 }} />
      {onClear && <IavButton label="Clear" onPress={onClear} tagClick="clear_keyboard" />}
      <DismissKeyboardButton />
    </InputAccessoryView>
  )
}
SelectIav.nativeID = 'SelectIav'
