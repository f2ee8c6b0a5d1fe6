/*
 * Shows controls for choosing a value: checkboxes, radios, a picker and segmented bars, with
 * disabled and failing states among them. One useFields call holds the values, and spreading
 * field(name, label) ties an editor to its entry. The option lists stand below the component,
 * which works because they are read when it renders, after the module has loaded.
 */
import { CheckboxEditor, PickerEditor, RadioEditor, Segmented, SegmentedEditor } from '~/component'
import { View } from '~/platform/ui'
import { Group } from './Group'
import { useFields } from './useFields'

export function ChoiceGallery() {
  const { field } = useFields({ reminder: true, banana: true, side: 'left', unit: 'mL', size: 'M' })
  // Taken apart because the bar below needs just value and onChange and has its own accessibility
  // label; a null or undefined value shows as 'day'.
  const view = field<string>('view', '')
  return (
    <>
      <Group rows title="Choices">
        <CheckboxEditor {...field<boolean>('reminder', 'Reminder')} info="Every three hours" />
        <CheckboxEditor {...field<boolean>('off', 'Daily summary')} />
        <CheckboxEditor disabled label="Disabled" onChange={() => {}} value />
        <RadioEditor {...field<boolean>('banana', 'Banana')} />
        <RadioEditor {...field<boolean>('pear', 'Pear')} />
        <RadioEditor disabled label="Disabled" value />
        <PickerEditor {...field<string>('unit', 'Unit')} data={units} />
        <SegmentedEditor {...field<string | null>('side', 'Side')} data={sides} />
        <SegmentedEditor {...field<string | null>('size', 'Size')} data={sizes} error="Required" />
      </Group>
      <View style={{ margin: 16 }}>
        <Segmented accessibilityLabel="View" data={views} onChange={view.onChange} value={view.value ?? 'day'} />
      </View>
    </>
  )
}

const units = [
  { label: 'Millilitres', value: 'mL' },
  { label: 'Fluid ounces', value: 'floz' },
]
const sides = [
  { label: 'Left', value: 'left' },
  { label: 'Right', value: 'right' },
]
const sizes = [{ value: 'S' }, { value: 'M' }, { value: 'L' }]
const views = [
  { label: 'Day', value: 'day' },
  { label: 'Week', value: 'week' },
  { label: 'Month', value: 'month' },
]
