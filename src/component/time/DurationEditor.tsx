import { useState } from 'react'
import { duration } from '~/util/format'
import { isAbsent } from '~/util/maybe'
import { BottomEditingField, type BottomEditingFieldProps } from '../field/BottomEditingField'
import type { ValueEditorProps } from '../protocol'
import { DurationPicker } from './DurationPicker'

export interface DurationEditorProps
  extends Omit<BottomEditingFieldProps, keyof ValueEditorProps<number> | 'children'>,
    ValueEditorProps<number, number> {
  /** In milliseconds. */
  maximumValue?: number
}

/** A length of time in hours and minutes, which open below the row. */
export function DurationEditor({
  defaultValue,
  maximumValue,
  onChange,
  onEditing,
  value,
  ...field
}: DurationEditorProps) {
  const start = defaultValue ?? 0
  const [valueSet, setValueSet] = useState(false)
  const handleEditing = (open: boolean) => {
    // what the open field shows is what it holds
    if (open && isAbsent(value)) onChange?.(start)
    onEditing?.(open)
  }
  const handleChange = (next: number) => {
    setValueSet(true)
    onChange?.(next)
  }
  return (
    <BottomEditingField
      {...field}
      onChange={onChange}
      onEditing={onEditing && handleEditing}
      tagSecret
      value={isAbsent(value) ? null : duration(value)}
    >
      <DurationPicker
        accessibilityLabel={field.accessibilityLabel ?? field.label}
        maximumValue={maximumValue}
        onChange={handleChange}
        style={{ paddingBottom: 16, paddingHorizontal: 16 }}
        value={value ?? (valueSet ? 0 : start)}
      />
    </BottomEditingField>
  )
}
