import { useState } from 'react'
import { Button, EmailIav } from '~/component'
import type { ScreenProps } from '~/navigation'
import { t } from '~/ui/translate'
import { ColumnHeader, ColumnScreen, ColumnTextEditor } from '../kit'
import { emailField, Progress } from './fields'
import { OpenEmailButton } from './OpenEmailButton'
import { signInShared } from './shared'
import { useSignInForm } from './useSignInForm'

const text = (name: string) => t`screen.resetPassword.${name}.label`

export function ResetPasswordScreen({ route }: Pick<ScreenProps<'/auth/resetPassword'>, 'route'>) {
  const [sendsMail, setSendsMail] = useState(true)
  const { append, errors, field, moveOn, restart, status, submit } = useSignInForm({
    screen: 'resetPassword',
    initial: () => ({ email: route.params?.email || signInShared.email || null }),
    send: async ({ email }, authHelper) => setSendsMail((await authHelper.resetPassword(email ?? '')).sendsMail),
    success: 'SENT',
  })
  const isSent = status === 'SENT'
  return (
    <ColumnScreen iav={<EmailIav onAppend={append} />} keyboardAvoiding>
      <ColumnHeader title={t`screen.resetPassword.heading`} />
      <ColumnTextEditor
        {...emailField}
        {...field('email')}
        error={errors.email ?? errors.form}
        info={isSent && text(sendsMail ? 'sent' : 'kept')}
        label={text('email')}
        onSubmitEditing={moveOn('email')}
        returnKeyType="done"
      />
      {isSent ? (
        <>
          {sendsMail && (
            <OpenEmailButton style={{ marginTop: 16 }} tagClick="openemail_resetPassword" testID="openEmail" />
          )}
          <Button
            label={text('restart')}
            onPress={restart}
            secondary
            style={{ marginTop: 8 }}
            tagClick="tryagain_resetPassword"
            testID="restart"
          />
        </>
      ) : (
        <Button
          disabled={status === 'VALIDATING' || status === 'SENDING'}
          label={text('submit')}
          onPress={submit}
          style={{ marginTop: 16 }}
          tagClick="reset_resetPassword"
          testID="resetPassword"
        />
      )}
      <Progress label={text('progress') ?? ''} shown={status === 'SENDING'} />
    </ColumnScreen>
  )
}
