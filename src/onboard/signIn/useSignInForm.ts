/** What the screens that sign in, sign up and reset a password have in common: one form, one attempt at a time, errors beside their fields. */
import { type ReactNode, useState } from 'react'
import * as cloudfn from '~/client/cloudfn'
import { tagError } from '~/client/crash'
import { translateFormError, useFormFields } from '~/component'
import { platform } from '~/platform'
import { AuthHelper } from '~/session/auth'
import { tr } from '~/ui/translate'
import { FormError, type FormErrorMap } from '~/util/formError'
import { setShared } from './shared'

/** A field is null until something is typed. */
export interface SignInForm {
  email: string | null
  password?: string | null
  name?: string | null
}
/** An attempt to log in ends as "COMPLETING": the router then takes the screen away. */
export type SignInStatus = 'UNSENT' | 'VALIDATING' | 'SENDING' | 'COMPLETING' | 'SENT' | 'FAILED'

interface Options {
  /** Where its texts are found. */
  screen: 'logIn' | 'register' | 'resetPassword'
  /** Ends the names of its fields' clicks, if the screen's name doesn't. */
  tagBase?: string
  initial: () => SignInForm
  /** What the device can find wrong by itself, besides the address. */
  validate?: (form: SignInForm) => FormErrorMap | null
  send: (form: SignInForm, authHelper: AuthHelper) => Promise<unknown>
  /** What a successful attempt leads to. */
  success: 'COMPLETING' | 'SENT'
}

export function useSignInForm({ screen, tagBase = screen, initial, validate, send, success }: Options) {
  const [form, setForm] = useState(initial)
  const [formError, setFormError] = useState<FormErrorMap>({})
  const [status, setStatus] = useState<SignInStatus>('UNSENT')
  const [authHelper] = useState(() => new AuthHelper(cloudfn, platform.prefs))
  const { closeField, field, onEditing } = useFormFields({ form, onChangeForm: setForm }, { debounced: true, tagBase })
  const errors = toTexts(formError, `screen.${screen}`)
  const isOpen = status === 'UNSENT' || status === 'FAILED'

  const fail = (error: FormErrorMap) => {
    setFormError(error)
    setStatus('FAILED')
  }

  async function submit(): Promise<void> {
    closeField()
    setFormError({})
    setStatus('VALIDATING')
    const refused = validate?.(form) ?? (authHelper.validateEmail(form.email ?? '') ? null : { email: 'invalid' })
    if (refused) return fail(refused)
    setStatus('SENDING')
    const { email, name } = form
    setShared(name === undefined ? { email } : { email, name })
    try {
      await send(form, authHelper)
      setStatus(success)
    } catch (error) {
      if (error instanceof FormError) return fail(error.formError)
      // without a text the screen would stay locked and silent
      tagError(error, `${screen}.handleSubmit`)
      fail({ form: 'unknown' })
    }
  }

  return {
    form,
    status,
    isOpen,
    errors,
    submit,
    restart: () => setStatus('UNSENT'),
    /** The next field by its key, or none to close the keyboard. */
    moveOn: (from: keyof SignInForm, to?: keyof SignInForm) => () => onEditing(to ?? from)(!!to),
    append: (text: string) => setForm((old) => ({ ...old, email: (old.email ?? '') + text })),
    field: (key: keyof SignInForm) => ({ ...field(key), editable: isOpen, error: errors[key] }),
  }
}

function toTexts(formError: FormErrorMap, screen: string): { [field: string]: ReactNode } {
  const texts = translateFormError(formError, screen)
  // an error that no screen words itself
  return formError.form === 'unknown' ? { ...texts, form: tr('error.form.unknown') } : texts
}
