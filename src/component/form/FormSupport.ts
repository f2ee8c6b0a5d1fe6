import type { RawAppState } from '~/platform'
import { FormError, type FormErrorMap } from '~/util/formError'
import { isEqual, pick } from '~/util/value'
import type { SubmitKind } from './FormStatus'

/** Values by field name. Every change makes a new map: forms are compared by identity. */
export type FormMap = { readonly [field: string]: unknown }
/** Absent when the screen is being left by a gesture or the back key rather than by its own button. */
export interface SubmitOptions {
  readonly explicit?: boolean
}

/**
 * The data side of one form screen: where its form comes from and what becomes of it. A subclass overrides what it needs.
 * Operations fail with `this.error({field: code})` for what the user can act on, and with `this.error({})` when he changed his mind.
 */
export class FormSupport<Form extends object = FormMap, Extra = unknown> {
  /** What the screen draws beside the form; read anew at every draw. */
  readonly extraData: Extra | null = null
  /** The form on the screen right now, for code that runs outside of the screen's calls. */
  currentForm: Form | null = null
  /** While the screen is open: replaces its form from outside, e.g. by what another device has changed. */
  onFormUpdate: ((form: Form) => void) | null = null

  onBackground?(form: Form, appState: RawAppState): unknown
  /** May answer with a form that takes the place of the screen's. */
  onForeground?(form: Form, appState: RawAppState): Promise<Form | null | undefined> | Form | null | undefined

  error = (formError: FormErrorMap): FormError => new FormError(formError)

  createEmptyForm(): Form {
    return {} as Form
  }
  /** Null keeps the empty form. */
  async loadForm(): Promise<Form | null | undefined> {
    return null
  }
  /**
   * The loaded form with what the user has entered into the one that was `shown` until it came. A busy database takes seconds
   * to answer, e.g. during a first sync.
   */
  withEntered(loaded: Form, entered: Form, shown: Form): Form {
    const names = Object.keys(entered) as (keyof Form)[]
    return {
      ...loaded,
      ...pick(
        entered,
        names.filter((name) => !isEqual(entered[name], shown[name])),
      ),
    }
  }
  canSave(_form: Form): unknown {
    return true
  }
  /** The whole new error map after a change; takes the current one. */
  async formErrorInline(_form: Form, _formError: FormErrorMap): Promise<FormErrorMap | null> {
    throw new NotImplemented()
  }
  /** Stores at once what can't wait for Save, such as a running timer. True when something was stored. */
  async submitPartial(_form: Form, _prevForm: Form): Promise<boolean> {
    return false
  }
  async save(_form: Form, _options?: SubmitOptions): Promise<unknown> {
    throw new Error('unimplemented')
  }
  async delete(_form: Form, _options?: SubmitOptions): Promise<unknown> {
    throw new Error('unimplemented')
  }
  /** A failure keeps the screen open. */
  async cancel(_form: Form, _options?: SubmitOptions): Promise<unknown> {
    return undefined
  }
  /** True when the support itself leads on after a submit; the screen goes back otherwise. */
  complete(_form: Form, _kind: SubmitKind): boolean {
    return false
  }
  dispose(): void {}
}

/** The support computes no errors while the user types; those of the last submit stay. */
export class NotImplemented extends Error {
  constructor() {
    super('NotImplemented')
  }
}
