import { type ComponentType, type Ref, useEffect, useState, useSyncExternalStore } from 'react'
import type { Navigation } from '~/navigation'
import { assignStatic } from '~/platform/ui'
import { type FormChange, FormScreen, type FormScreenState } from './FormScreen'
import type { FormMap, FormSupport } from './FormSupport'
import { withEditorNavOpts } from './withEditorNavOpts'

interface FormHandlers<Form extends object> {
  readonly onChangeForm: (change: FormChange<Form>) => void
  readonly onCancel: () => unknown
  readonly onDelete: () => unknown
  /** Null while the form can't be saved. */
  readonly onSave: (() => unknown) | null
}

/** What the drawing component of a form screen gets besides the properties given from outside. */
export interface FormScreenProps<Form extends object = FormMap, Extra = unknown>
  extends FormScreenState<Form>,
    FormHandlers<Form> {
  readonly extraData: Extra | null
}

/** The properties of the screen itself: those of the drawing component that don't come from the form. */
export type FormScreenOuterProps<P> = Omit<P, keyof FormScreenProps | 'navigation'> &
  Partial<FormHandlers<never>> & { navigation: Navigation; ref?: Ref<unknown> }

/**
 * A screen on which one record is edited: `Component` draws the form and reports changes, the support loads, checks and
 * stores it. Goes back after a submit, and asks the support before it is left.
 */
export function withFormScreen<Form extends object, Extra, P extends FormScreenProps<Form, Extra>>(
  Component: ComponentType<P>,
  makeFormSupport: (props: FormScreenOuterProps<P>) => FormSupport<Form, Extra>,
): ComponentType<FormScreenOuterProps<P>> {
  function WithFormScreen(props: FormScreenOuterProps<P>) {
    const [screen] = useState(() => new FormScreen(makeFormSupport(props), props.navigation))
    const state = useSyncExternalStore(screen.subscribe, screen.getState)
    useEffect(() => screen.mount(), [screen])
    const drawn = {
      onCancel: screen.handleSubmitCancel,
      onChangeForm: screen.handleChangeForm,
      onDelete: screen.handleSubmitDelete,
      onSave: state.canSave ? screen.handleSubmitSave : null,
      ...props,
      ...state,
      extraData: screen.fs.extraData,
    }
    return <Component {...(drawn as unknown as P)} />
  }
  return Object.assign(assignStatic(WithFormScreen, Component), { navigationOptions: withEditorNavOpts(Component) })
}
