import type { useFormFields } from '~/component'

type Fields = ReturnType<typeof useFormFields>

/** What a block of timer rows takes from its editor. */
export interface TimerFields<Form> extends Pick<Fields, 'editing' | 'errors' | 'onEditing'> {
  form: Form
  merge(patch: Form): void
  nowDt?: Date
  /** Ends the names of the clicks, e.g. "sleep". */
  tagBase: string
}
