import type { NavigationAction } from '@react-navigation/native'
import { tagError } from '~/client/crash'
import { error as logError } from '~/client/log'
import * as appState from '~/model/util/appState'
import type { Navigation } from '~/navigation'
import type { RawAppState } from '~/platform'
import { alert } from '~/platform/ui'
import { t } from '~/ui/translate'
import type { FormErrorMap } from '~/util/formError'
import { FormStatus, type SubmitKind } from './FormStatus'
import { type FormSupport, NotImplemented } from './FormSupport'
import { describeFailure, formErrorOf } from './handlingFormError'
import { unsavedForms } from './unsavedForms'

export interface BeforeRemoveEvent {
  preventDefault(): void
  readonly data: { readonly action: NavigationAction }
}
type WayOut = Pick<Navigation, 'addListener' | 'dispatch' | 'goBack'>

export interface FormScreenState<Form extends object> {
  readonly canSave: boolean
  readonly form: Form
  readonly formError: FormErrorMap
  readonly formStatus: FormStatus
}
export type FormChange<Form> = Form | ((form: Form) => Form)

/**
 * About a frame: what follows a change waits until the screen has drawn it. A timer and not the next animation frame,
 * which a hidden page never draws: a timer started just before the phone is locked would not be stored.
 */
const FRAME_MILLIS = 16
/** What takes less looks immediate. */
const WORKING_MILLIS = 100
/**
 * After this long, the screen may be left while it still reads or saves. A save over a connection that has died without a sign
 * takes more than a minute to fail, and a busy database takes seconds to give the form.
 */
const PATIENCE_MILLIS = 3000

/** The state of one open form: takes changes, runs the support's operations in order, and guards the way out. */
export class FormScreen<Form extends object> {
  readonly fs: FormSupport<Form>
  private state: FormScreenState<Form>
  private readonly navigation: WayOut
  private readonly listeners = new Set<() => void>()
  private mounted = false
  /** What is shown until the stored record has been read. */
  private readonly blank: Form
  private loadFailed = false
  private allowNextRemove = false
  /** The reading or the running submit takes so long that the screen may be left while it goes on. */
  private isOverdue = false
  /**
   * The user has left while it was still working. Not the same as unmounted: a form that deletes a profile is unmounted as soon
   * as the profile is gone, and must still lead to the next screen.
   */
  private wasLeft = false
  private removeAttempt = 0
  private checkAttempt = 0
  private checksScheduled = false
  /** The form before the changes of the current event. */
  private formBefore: Form | null = null
  /** What each event since the last frame has changed, and may have to be stored at once. */
  private readonly partials: [form: Form, formBefore: Form][] = []

  constructor(fs: FormSupport<Form>, navigation: WayOut) {
    this.fs = fs
    this.navigation = navigation
    this.blank = fs.createEmptyForm()
    this.state = { canSave: false, form: this.blank, formError: {}, formStatus: FormStatus.LOADING }
  }

  readonly getState = (): FormScreenState<Form> => this.state
  readonly subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener)
    return () => this.listeners.delete(listener)
  }

  /** Called when the screen appears: starts loading. Returns the function to call when the screen is gone. */
  mount(): () => void {
    this.mounted = true
    const removeGuard = this.navigation.addListener('beforeRemove', this.handleBeforeRemove)
    void this.load()
    this.fs.onFormUpdate = (form) => {
      // what the user has changed until now is saved for itself, without the other device's part
      this.handleChangeCommitted()
      this.setForm(form)
    }
    appState.on('change', this.handleAppState)
    return () => {
      this.mounted = false
      unsavedForms.delete(this)
      this.fs.onFormUpdate = null
      this.fs.dispose()
      removeGuard()
      appState.off('change', this.handleAppState)
    }
  }

  readonly handleChangeForm = (change: FormChange<Form>): void => {
    const { form: before } = this.state
    const form = typeof change === 'function' ? change(before) : change
    if (form === before) return
    if (this.mounted) unsavedForms.add(this)
    if (!this.formBefore) {
      this.formBefore = before
      queueMicrotask(this.handleChangeCommitted)
    }
    this.setForm(form)
  }

  readonly handleSubmitCancel = (): Promise<void> => this.handleSubmit('cancel')
  readonly handleSubmitDelete = (): Promise<void> => this.handleSubmit('delete')
  readonly handleSubmitSave = (): Promise<void> => this.handleSubmit('save')

  async handleSubmit(kind: SubmitKind): Promise<void> {
    if (this.mayBeLeft && kind === 'cancel') return this.navigation.goBack()
    if (this.busy) return
    const { form } = this.state
    this.checkAttempt += 1
    this.state = { ...this.state, formError: {}, formStatus: FormStatus.SUBMITTING.assign({ submit: kind }) }
    // most are stored by then: drawing "working" first would hold up the write
    setTimeout(() => this.busy && this.setState({}), WORKING_MILLIS)
    const endWait = this.limitWait()
    if (kind === 'cancel') this.runPartials()
    try {
      // a form that was never loaded holds nothing to keep or to ask about
      if (!(this.loadFailed && kind === 'cancel')) await this.fs[kind](form, { explicit: true })
    } catch (failure) {
      const formError = formErrorOf(failure)
      const dismissed = formError && Object.keys(formError).length === 0
      this.setFormError(
        formError ?? { form: 'unknown' },
        dismissed ? FormStatus.LOADED : FormStatus.FAILED.assign({ submit: kind }),
      )
      // whoever has left the form would take it for done
      if (this.wasLeft && !dismissed) tellFailure(kind, formError)
      if (formError) return
      logError('withFormScreen', ...describeFailure(failure))
      throw failure
    } finally {
      endWait()
    }
    // going back now would close whatever the user has opened since
    if (this.wasLeft) return
    this.setFormError({})
    this.allowNextRemove = true
    if (!this.fs.complete(form, kind)) this.navigation.goBack()
  }

  submitPartial(form: Form, prevForm: Form): Promise<boolean> {
    return this.fs.submitPartial(form, prevForm)
  }

  updateCanSave(): void {
    // saving a form that could not be loaded would empty the stored record
    const canSave = !this.loadFailed && Boolean(this.fs.canSave(this.state.form))
    if (canSave !== this.state.canSave) this.setState({ canSave })
  }

  async updateFormErrorInline(): Promise<void> {
    this.checkAttempt += 1
    const attempt = this.checkAttempt
    try {
      const formError = await this.fs.formErrorInline(this.state.form, this.state.formError)
      // a check or a submit that began later has newer errors
      if (attempt === this.checkAttempt) this.setState({ formError: formError ?? {} })
    } catch (failure) {
      if (!(failure instanceof NotImplemented)) logError('withFormScreen formErrorInline', ...describeFailure(failure))
    }
  }

  private get isLoading(): boolean {
    return this.state.formStatus.is(FormStatus.LOADING)
  }
  private get busy(): boolean {
    return this.isLoading || this.state.formStatus.is(FormStatus.SUBMITTING)
  }
  /** Never while a form that holds input is still loading: only a loaded form can be saved, or ask whether to discard the input. */
  private get mayBeLeft(): boolean {
    return this.isOverdue && !(this.isLoading && this.state.form !== this.blank)
  }

  /** Lets the screen be left once the work that begins now takes too long. Returns the function to call when it is done. */
  private limitWait(): () => void {
    const patience = setTimeout(() => {
      this.isOverdue = true
    }, PATIENCE_MILLIS)
    return () => {
      clearTimeout(patience)
      this.isOverdue = false
    }
  }

  private setState(patch: Partial<FormScreenState<Form>>): void {
    this.state = { ...this.state, ...patch }
    for (const listener of [...this.listeners]) listener()
  }

  private setForm(form: Form, formStatus = this.state.formStatus): void {
    this.fs.currentForm = form
    this.setState({ form, formStatus })
    if (this.checksScheduled) return
    this.checksScheduled = true
    this.afterFrame(() => {
      this.checksScheduled = false
      this.updateCanSave()
      void this.updateFormErrorInline()
    })
  }

  private setFormError(formError: FormErrorMap, formStatus = this.state.formStatus): void {
    this.checkAttempt += 1
    this.setState({ formError, formStatus })
  }

  private async load(): Promise<void> {
    const endWait = this.limitWait()
    try {
      const form = await this.fs.loadForm()
      // the user has left meanwhile: what `loadForm` has opened must be closed again
      if (!this.mounted) return this.fs.dispose()
      const { form: entered } = this.state
      this.formBefore = null
      if (form) {
        this.setForm(form, FormStatus.LOADED)
        // a change like any other: a timer that was started meanwhile is stored now
        if (entered !== this.blank) this.handleChangeForm(this.fs.withEntered(form, entered, this.blank))
      } else this.setState({ formStatus: FormStatus.LOADED })
      this.updateCanSave()
    } catch (failure) {
      logError('withFormScreen loadForm', ...describeFailure(failure))
      this.loadFailed = true
      this.setFormError(formErrorOf(failure) ?? { form: 'unknown' }, FormStatus.FAILED)
    } finally {
      endWait()
    }
  }

  /** Several changes of one event are one change: a start and its begin time are stored together. */
  private readonly handleChangeCommitted = (): void => {
    const { formBefore } = this
    this.formBefore = null
    // before the stored record is loaded, the form holds blanks in its place
    if (!formBefore || this.loadFailed || this.isLoading) return
    this.partials.push([this.state.form, formBefore])
    this.afterFrame(() => this.runPartials())
  }

  /** Closing doesn't wait for the frame: a timer that was just started would seem not to be stored. */
  private runPartials(): void {
    for (const partial of this.partials.splice(0)) void this.runPartial(...partial)
  }

  private async runPartial(form: Form, formBefore: Form): Promise<void> {
    try {
      if (await this.submitPartial(form, formBefore)) this.updateCanSave()
    } catch (failure) {
      // or a timer would run on the screen that nobody has stored
      const formError = formErrorOf(failure)
      this.setFormError(formError ?? { form: 'unknown' })
      if (formError) return
      logError('withFormScreen submitPartial', ...describeFailure(failure))
      tagError(failure, 'withFormScreen submitPartial')
    }
  }

  /** A screen that has been left is done with its form: a late save would bring back what was deleted. */
  private afterFrame(run: () => void): void {
    setTimeout(() => this.mounted && run(), FRAME_MILLIS)
  }

  private readonly handleBeforeRemove = (event: BeforeRemoveEvent): void => {
    if (this.allowNextRemove) {
      this.allowNextRemove = false
      return
    }
    this.wasLeft = this.mayBeLeft
    if (this.loadFailed || this.wasLeft) return
    event.preventDefault()
    if (!this.busy) void this.askToLeave(event.data.action)
  }

  private async askToLeave(action: NavigationAction): Promise<void> {
    this.removeAttempt += 1
    const attempt = this.removeAttempt
    try {
      await Promise.resolve()
      this.runPartials()
      await this.fs.cancel(this.state.form)
    } catch (failure) {
      // usually the user wants to go on editing
      if (!formErrorOf(failure)) logError('withFormScreen cancel', ...describeFailure(failure))
      return
    }
    // going back twice in a row would also close the screen beneath
    if (attempt !== this.removeAttempt || !this.mounted) return
    this.allowNextRemove = true
    this.navigation.dispatch(action)
    // the navigator doesn't ask again for an action that it has asked about
    this.allowNextRemove = false
  }

  private readonly handleAppState = async (state: appState.AppState, raw: RawAppState): Promise<void> => {
    if (this.isLoading) return
    const { form } = this.state
    try {
      if (state === 'background') await this.fs.onBackground?.(form, raw)
      else {
        const next = await this.fs.onForeground?.(form, raw)
        if (next) this.handleChangeForm(next)
      }
    } catch (failure) {
      logError(`withFormScreen ${state === 'background' ? 'onBackground' : 'onForeground'}`, failure)
    }
  }
}

function tellFailure(kind: SubmitKind, formError: FormErrorMap | null | undefined): void {
  if (kind === 'cancel') return
  const reason = t(`error.form.${formError?.form ?? 'default'}`) ?? t('error.form.default')
  alert(kind === 'delete' ? 'Deleting didn’t finish' : 'Saving didn’t finish', reason)
}
