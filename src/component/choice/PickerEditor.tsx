import { View } from '~/platform/ui'
import type { Style } from '~/ui/style'
import { useUi } from '~/ui/uiConfig'
import { isAbsent } from '~/util/maybe'
import { nightEdge } from '../basic/shadow'
import { BottomEditingField, type BottomEditingFieldProps } from '../field/BottomEditingField'
import type { ValueEditorProps } from '../protocol'
import type { ChoiceItem, ChoiceValue } from './data'
import { Picker } from './Picker'

export interface PickerEditorProps<V>
  extends Omit<BottomEditingFieldProps, keyof ValueEditorProps<V> | 'children'>,
    ValueEditorProps<V, V> {
  data: readonly ChoiceItem<V>[]
  /** Of the dropdown. */
  inputStyle?: Style
}

/** A field whose dropdown opens below it. */
export function PickerEditor<V extends ChoiceValue>({
  data,
  defaultValue,
  inputStyle,
  value,
  ...field
}: PickerEditorProps<V>) {
  const ui = useUi()
  const { accessibilityLabel, label, onChange, testID } = field
  return (
    <BottomEditingField {...field} defaultValue={labelOf(data, defaultValue)} value={labelOf(data, value)}>
      <View style={{ paddingBottom: 16, paddingHorizontal: 16, width: '100%' }}>
        <View
          style={[{ backgroundColor: ui.color.grayExtraLight, borderRadius: 8, flexDirection: 'row' }, nightEdge(ui)]}
        >
          <Picker
            accessibilityLabel={accessibilityLabel ?? label}
            data={data}
            onChange={onChange}
            style={[{ color: ui.color.charcoal, flex: 1 }, inputStyle]}
            testID={testID}
            value={value ?? defaultValue}
          />
        </View>
      </View>
    </BottomEditingField>
  )
}

/** The value itself when no item has it. */
const labelOf = <V extends ChoiceValue>(data: readonly ChoiceItem<V>[], value: V | null | undefined) => {
  if (isAbsent(value)) return value
  return data.find((item) => item.value === value)?.label ?? String(value)
}
