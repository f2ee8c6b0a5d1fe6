import { useState } from 'react'

/** A small form: values by field name, of which one may be open. */
export function useFields(initial: { readonly [field: string]: unknown } = {}) {
  const [values, setValues] = useState<{ readonly [field: string]: unknown }>(initial)
  const [open, setOpen] = useState<string | null>(null)
  return {
    open,
    values,
    /** What an editor needs to be driven by this form. */
    field: <V>(name: string, label: string) => ({
      editing: open === name,
      label,
      onChange: (value: V) => setValues((last) => ({ ...last, [name]: value })),
      onEditing: (editing: boolean) => setOpen((last) => (editing ? name : last === name ? null : last)),
      testID: name,
      value: values[name] as V,
    }),
  }
}
