import { useState } from 'react'
import { Picker } from '~/component'
import { SelectSheet } from '~/kit/profile'
import type { ScreenProps } from '~/navigation'

/** One value of a list. Each choice counts at once, and the sheet stays open. */
export function SelectPickerScreen({ navigation, route }: ScreenProps<'/select/picker'>) {
  const { data, onChange } = route.params
  // the route keeps the value that it was opened with
  const [value, setValue] = useState(route.params.value)
  const choose = (chosen: string | number) => {
    setValue(chosen)
    onChange(chosen)
  }
  return (
    <SelectSheet navigation={navigation}>
      <Picker
        accessibilityLabel="Choice"
        data={data}
        onChange={choose}
        style={{ height: 200 }}
        testID="picker"
        value={value}
      />
    </SelectSheet>
  )
}
