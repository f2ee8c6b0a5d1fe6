/** Settings of the fields that the sign-in screens share. */
import { EmailIav } from '~/component/iav'
import { Text, type TextInputProps, View } from '~/platform/ui'
import { uiChar } from '~/ui/uiConfig'
import { Activity } from '../kit'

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

/** Keeps its place, so that what stands below doesn't jump. */
export const Progress = ({ label, shown }: { label: string; shown: boolean }) => (
  <View style={{ height: 62 }}>{shown && <Activity label={label} testID="activity" />}</View>
)

export const logInLabel = (
  <>
    <Text style={{ fontFamily: 'System', fontWeight: '400' }}>Have an account?</Text> {`Log${uiChar.nbsp}In`}
  </>
)
