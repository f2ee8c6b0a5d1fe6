/** Settings of the fields that the sign-in screens share. */
import { Activity, EmailIav } from '~/component'
import { Text, type TextInputProps, View } from '~/platform/ui'
import { uiChar } from '~/ui/uiConfig'
import { ColumnTextEditor } from '../kit'
import type { useSignInForm } from './useSignInForm'

export const emailField = {
  autoCapitalize: 'none',
  autoComplete: 'email',
  autoCorrect: false,
  inputAccessoryViewID: EmailIav.nativeID,
  keyboardType: 'email-address',
  tagSecret: true,
} as const

export const passwordField = {
  autoCapitalize: 'none',
  autoCorrect: false,
  inputAccessoryViewID: 'none',
  returnKeyType: 'done',
  secureTextEntry: true,
  spellCheck: false,
  tagSecret: true,
} as const

/** The focus goes straight to the next field: closed first, the keyboard would jump. */
export const next = { returnKeyType: 'next', submitBehavior: 'submit' } as const

/** What password managers look for. Browsers know names that the toolkit's types lack. */
export const autofill = (name: 'given-name' | 'current-password' | 'new-password') =>
  ({ autoComplete: name }) as unknown as Pick<TextInputProps, 'autoComplete'>

interface EmailAndPasswordProps extends Pick<ReturnType<typeof useSignInForm>, 'errors' | 'field' | 'moveOn'> {
  text: (name: string) => string | undefined
  /** Whether the password is to be filled in, or made up. */
  password: 'current-password' | 'new-password'
}

export const EmailAndPassword = ({ errors, field, moveOn, password, text }: EmailAndPasswordProps) => (
  <>
    <ColumnTextEditor
      {...emailField}
      {...field('email')}
      label={text('email')}
      onSubmitEditing={moveOn('email', 'password')}
      {...next}
    />
    <ColumnTextEditor
      {...passwordField}
      {...field('password')}
      {...autofill(password)}
      error={errors.password ?? errors.form}
      label={text('password')}
      onSubmitEditing={moveOn('password')}
    />
  </>
)

/** Keeps its place, so that what stands below doesn't jump. */
export const Progress = ({ label, shown }: { label: string; shown: boolean }) => (
  <View style={{ height: 62 }}>{shown && <Activity label={label} testID="activity" />}</View>
)

export const logInLabel = (
  <>
    <Text style={{ fontFamily: 'System', fontWeight: '400' }}>Have an account?</Text> {`Log${uiChar.nbsp}In`}
  </>
)
