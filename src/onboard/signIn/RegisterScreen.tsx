import type { ReactNode } from 'react'
import { Button, EmailIav } from '~/component'
import { DismissKeyboardIav } from '~/ui/keyboardIav'
import { t } from '~/ui/translate'
import { name as nameValidator } from '~/ui/validate'
import { ColumnHeader, ColumnScreen, ColumnTextEditor } from '../kit'
import { autofill, EmailAndPassword, next, Progress } from './fields'
import { Notice } from './Notice'
import { type RegisterHooks, register } from './register'
import { signInShared } from './shared'
import { useSignInForm } from './useSignInForm'

const text = (name: string) => t`screen.register.${name}.label`

interface Props extends RegisterHooks {
  title?: string
  info?: ReactNode
  labelCreate?: string
  labelProgress?: string
}

/** An account of one's own. */
export const RegisterScreen = () => <RegisterScreenBase />

export function RegisterScreenBase({
  title = t`screen.register.heading`,
  info,
  labelCreate = text('submit'),
  labelProgress = text('progress'),
  ...hooks
}: Props) {
  const { append, errors, field, isOpen, moveOn, status, submit } = useSignInForm({
    screen: 'register',
    initial: () => ({ email: signInShared.email ?? null, name: signInShared.name ?? null, password: null }),
    validate: ({ name }) => {
      const code = nameValidator.validate(name)
      return code ? { name: code } : null
    },
    send: (form, authHelper) => register(form, authHelper, hooks),
    success: 'COMPLETING',
  })
  return (
    <ColumnScreen iav={<EmailIav onAppend={append} />} keyboardAvoiding>
      <ColumnHeader info={info} title={title} />
      <ColumnTextEditor
        {...field('name')}
        autoCapitalize="words"
        {...autofill('given-name')}
        autoCorrect={false}
        inputAccessoryViewID={DismissKeyboardIav.nativeID}
        label={text('name')}
        onSubmitEditing={moveOn('name', 'email')}
        {...next}
      />
      <EmailAndPassword errors={errors} field={field} moveOn={moveOn} password="new-password" text={text} />
      <Button
        disabled={!isOpen}
        label={labelCreate}
        onPress={submit}
        style={{ marginTop: 16 }}
        tagClick="register_register"
        testID="register"
      />
      <Progress label={labelProgress ?? ''} shown={status === 'SENDING' || status === 'COMPLETING'} />
      <Notice />
    </ColumnScreen>
  )
}
