export type FormStatusKey = 'LOADING' | 'LOADED' | 'SUBMITTING' | 'FAILED'
export type SubmitKind = 'cancel' | 'delete' | 'save'

/** Where a form screen stands. Compare with `is`: a status may also say which submit it is about. */
export class FormStatus {
  static readonly LOADING = new FormStatus('LOADING')
  static readonly LOADED = new FormStatus('LOADED')
  static readonly SUBMITTING = new FormStatus('SUBMITTING')
  static readonly FAILED = new FormStatus('FAILED')

  readonly key: FormStatusKey
  /** The submit that runs or has failed. */
  declare readonly submit?: SubmitKind

  constructor(key: FormStatusKey) {
    this.key = key
  }

  assign(extra: { submit: SubmitKind }): FormStatus {
    return Object.assign(new FormStatus(this.key), extra)
  }
  is(other: FormStatus): boolean {
    return this.key === other.key
  }
}
