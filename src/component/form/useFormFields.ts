import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react'
import type { FormErrorMap } from '~/util/formError'
import { FormStatus } from './FormStatus'
import { clearEditing, EditingHelper, type EditingMap, FormHelper } from './helpers'
import { translateFormError } from './translateFormError'

interface Props<Form extends object> {
  readonly form: Form
  /** Of the form screen, or the setter of a state that holds the form. */
  readonly onChangeForm: (update: (form: Form) => Form) => void
  readonly formError?: FormErrorMap | null
  readonly formStatus?: FormStatus
}
interface Options {
  /** For forms of text fields. */
  debounced?: boolean
  /** The last part of the names under which clicks are counted: "diaper" in "note_diaper". Without it, none are. */
  tagBase?: string
}

/** What one value editor needs to be driven by its form. */
export interface FormField<Value> {
  readonly value: Value
  readonly onChange: (value: Value) => void
  readonly editing: boolean
  readonly onEditing: (open: boolean) => void
  readonly error: ReactNode
  readonly tagClickEdit: string | undefined
  readonly testID: string
}

export interface FormFields<Form extends object> {
  /** The open field. */
  readonly editing: EditingMap
  /** Texts by field; "form" is for the whole form. */
  readonly errors: { readonly [field: string]: ReactNode }
  /** All that the control of a field takes but its label. `click` is for a field whose clicks go by another name. */
  field<Name extends keyof Form & string>(name: Name, click?: string): FormField<Form[Name]>
  /** Sets several fields at once. */
  merge(patch: Partial<Form>): void
  /** The same for a control that has nothing to open, such as a toggle: using it closes the open field. */
  pick(name: string, patch: Partial<Form>): void
  /** The handler that opens and closes a field; the same at every draw. */
  onEditing(name: string): (open: boolean) => void
  closeField(): void
  /** The whole name of a click: "pee" gives "pee_diaper". */
  tag(click: string): string | undefined
}

/** Ties value editors to a form: `<DatetimeEditor {...field('beginDt')} label="Start" />`. */
export function useFormFields<Form extends object>(
  { form, formError, formStatus, onChangeForm }: Props<Form>,
  { debounced = false, tagBase }: Options = {},
): FormFields<Form> {
  const [editing, setEditing] = useState<EditingMap>({})
  const [editingHelper] = useState(() =>
    debounced ? new EditingHelper.Debounced(setEditing) : new EditingHelper(setEditing),
  )
  const formHelper = useMemo(() => new FormHelper(onChangeForm), [onChangeForm])
  const errors = useMemo(() => translateFormError(formError) ?? {}, [formError])

  const lastStatus = useRef(formStatus)
  useEffect(() => {
    clearEditingOnSubmit(editing, editingHelper, formStatus, lastStatus.current)
    lastStatus.current = formStatus
  }, [editing, editingHelper, formStatus])

  const tag = (click: string) => tagBase && `${click}_${tagBase}`
  return {
    closeField: () => clearEditing(editing, editingHelper),
    editing,
    errors,
    field: (name, click = name) => ({
      value: form[name],
      onChange: formHelper.onEventFor(name) as (value: unknown) => void,
      editing: editing[name] === true,
      onEditing: editingHelper.onEventFor(name),
      error: errors[name],
      tagClickEdit: tag(click),
      testID: name,
    }),
    merge: formHelper.merge,
    onEditing: (name) => editingHelper.onEventFor(name),
    pick(name, patch) {
      editingHelper.onEventFor(name)(true)
      formHelper.merge(patch)
    },
    tag,
  }
}

/** Closes the open field when a submit starts. */
export function clearEditingOnSubmit(
  editing: EditingMap | null | undefined,
  helper: Parameters<typeof clearEditing>[1],
  formStatus: FormStatus | undefined,
  prevFormStatus: FormStatus | undefined,
): void {
  if (!prevFormStatus || prevFormStatus === formStatus || prevFormStatus.is(FormStatus.SUBMITTING)) return
  // a submit that is refused at once is never drawn as running
  if (formStatus?.is(FormStatus.SUBMITTING) || formStatus?.submit) clearEditing(editing, helper)
}
