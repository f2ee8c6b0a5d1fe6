import { tagEvent, tagUser } from '~/client/tag'
import { Button, EmailIav } from '~/component'
import type { ScreenProps } from '~/navigation'
import { useIsOwnerAway } from '~/session/rootModel'
import { t } from '~/ui/translate'
import { ColumnHeader, ColumnScreen } from '../kit'
import { EmailAndPassword, Progress } from './fields'
import { setShared, signInShared } from './shared'
import { useSignInForm } from './useSignInForm'

const text = (name: string) => t`screen.logIn.${name}.label`

export function LogInScreen({ navigation }: ScreenProps<'/auth/logIn'>) {
  const { append, errors, field, form, isOpen, moveOn, status, submit } = useSignInForm({
    screen: 'logIn',
    tagBase: 'login',
    initial: () => ({ email: signInShared.email ?? null, password: null }),
    send: async ({ email, password }, authHelper) => {
      const { user } = await authHelper.logIn(email ?? '', password ?? '')
      setShared({ email: null })
      tagUser(user.uid)
      tagEvent('login', { method: 'email' })
    },
    success: 'COMPLETING',
  })
  const isOwnerAway = useIsOwnerAway()
  return (
    <ColumnScreen iav={<EmailIav onAppend={append} />} keyboardAvoiding>
      <ColumnHeader info={isOwnerAway && text('ownerAway')} title={t`screen.logIn.heading`} />
      <EmailAndPassword errors={errors} field={field} moveOn={moveOn} password="current-password" text={text} />
      <Button
        disabled={!isOpen}
        label={text('submit')}
        onPress={submit}
        style={{ marginTop: 16 }}
        tagClick="submit_login"
        testID="logIn"
      />
      <Button
        disabled={!isOpen}
        label={text('resetPassword')}
        onPress={() => navigation.navigate('/auth/resetPassword', { email: form.email ?? undefined })}
        secondary
        style={{ marginTop: 8 }}
        tagClick="resetPassword_login"
        testID="resetPassword"
      />
      <Progress label={text('progress') ?? ''} shown={status === 'SENDING' || status === 'COMPLETING'} />
    </ColumnScreen>
  )
}
