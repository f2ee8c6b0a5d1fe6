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
}

/** What one value editor needs to be driven by its form. */
export interface FormField<Value> {
  readonly value: Value
  readonly onChange: (value: Value) => void
  readonly editing: boolean
  readonly onEditing: (open: boolean) => void
  readonly error: ReactNode
}

/** Ties value editors to a form: `<DatetimeEditor {...field('beginDt')} label="Start" />`. */
export function useFormFields<Form extends object>(
  { form, formError, formStatus, onChangeForm }: Props<Form>,
  { debounced = false }: Options = {},
) {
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

  return {
    /** The open field. */
    editing,
    /** Texts by field; "form" is for the whole form. */
    errors,
    field: <Name extends keyof Form & string>(name: Name): FormField<Form[Name]> => ({
      value: form[name],
      onChange: formHelper.onEventFor(name) as (value: Form[Name]) => void,
      editing: editing[name] === true,
      onEditing: editingHelper.onEventFor(name),
      error: errors[name],
    }),
    /** The handler that opens and closes a field; the same at every draw. */
    onEditing: (name: string) => editingHelper.onEventFor(name),
    /** Sets several fields at once. */
    merge: formHelper.merge,
  }
}

/** Closes the open field when a submit starts. */
export function clearEditingOnSubmit(
  editing: EditingMap | null | undefined,
  helper: Parameters<typeof clearEditing>[1],
  formStatus: FormStatus | undefined,
  prevFormStatus: FormStatus | undefined,
): void {
  if (prevFormStatus && !prevFormStatus.is(FormStatus.SUBMITTING) && formStatus?.is(FormStatus.SUBMITTING))
    clearEditing(editing, helper)
}
