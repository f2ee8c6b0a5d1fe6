import type { FormFields } from '~/component'

/** What a block of timer rows takes from its editor. */
export interface TimerFields<Form> extends Pick<FormFields<object>, 'editing' | 'errors' | 'onEditing'> {
  form: Form
  merge(patch: Form): void
  nowDt?: Date
  /** The last part of the names under which clicks are counted, e.g. "sleep". */
  tagBase: string
}
