import { useState } from 'react'

/**
 * The value as it stood when its field was opened; the present one while the field is closed.
 * What is typed counts from there: each key replaces what the key before has made of the value.
 */
export function useAtOpening<Value>(value: Value, editing: boolean): Value {
  const [opened, setOpened] = useState({ editing, value })
  if (opened.editing !== editing) setOpened({ editing, value })
  return editing && opened.editing ? opened.value : value
}
