import { DropdownPicker, type DropdownPickerProps } from '~/platform/ui'
import { partitionStyle, type Style } from '~/ui/style'
import type { ChoiceItem, ChoiceValue } from './data'

export interface PickerProps<V>
  extends Omit<DropdownPickerProps<V>, 'items' | 'selectedValue' | 'onValueChange' | 'itemStyle' | 'style'> {
  data: readonly ChoiceItem<V>[]
  value?: V | null
  onChange?: (value: V) => void
  /** Its text entries are for the items. */
  style?: Style
}

/** The phone's own dropdown over a list of values. */
export function Picker<V extends ChoiceValue>({ data, value, onChange, style, ...props }: PickerProps<V>) {
  const [itemStyle, outer] = partitionStyle(style, 'text')
  const items = data.map((item) => ({
    key: String(item.value),
    label: String(item.label || item.value),
    value: item.value,
  }))
  return (
    <DropdownPicker
      {...props}
      items={items}
      itemStyle={itemStyle}
      onValueChange={(chosen) => onChange?.(chosen)}
      selectedValue={value}
      style={outer}
    />
  )
}
