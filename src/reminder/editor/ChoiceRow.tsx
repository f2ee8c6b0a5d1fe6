import { PickerEditor, type PickerEditorProps } from '~/component'

/** A dropdown that must be answered. Opened while empty, it takes the first choice, which is what it then shows. No click is counted. */
export function ChoiceRow<V extends string | number>(props: PickerEditorProps<V>) {
  const { data, onChange, onEditing, value } = props
  const handleEditing = (open: boolean) => {
    const [first] = data
    if (open && first && !value) onChange?.(first.value)
    onEditing?.(open)
  }
  return <PickerEditor {...props} emptyLabel="Select" onEditing={handleEditing} tagClickEdit={null} />
}
