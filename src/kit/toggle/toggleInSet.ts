import type { FormField } from '~/component'
import type { Maybe } from '~/util/maybe'
import { setWith } from '../sheet/setWith'

/** Makes a toggle stand for one key of a field that holds a set of them. */
export function toggleInSet<Key extends string>(field: FormField<Maybe<ReadonlySet<Key>>>, key: Key) {
  return {
    onChange(on: boolean) {
      field.onEditing(true)
      field.onChange(setWith(field.value, key, on))
    },
    tagClick: field.tagClickEdit,
    value: field.value?.has(key) ?? false,
  }
}
