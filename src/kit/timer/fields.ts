import type { FormFields } from '~/component'

/** What a block of timer rows takes from its editor. */
export interface TimerFields<Form> extends Pick<FormFields<object>, 'editing' | 'errors' | 'onEditing'> {
  form: Form
  merge(patch: Form): void
  nowDt?: Date
  /** Ends the names of the clicks, e.g. "sleep". */
  tagBase: string
}
