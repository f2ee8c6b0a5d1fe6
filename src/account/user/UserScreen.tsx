/*
 * Shows the email address of the user and offers a password reset, a change of address, a
 * verification and the way to the deletion screen. The two mails share one path: resetMail and
 * verifyMail hold the texts and the call, and offer asks, sends and reports the outcome. The
 * verification row needs emailVerified to be exactly false, so it stays away when there is no
 * current user in auth.
 */
import { faqChangeEmailUrl } from '~/client/constants'
import { named } from '~/client/log'
import { useRootModel } from '~/component/model'
import { Rows } from '~/kit/sheet'
import type { UserModel } from '~/model/userModel/UserModel'
import { openURL } from '~/native/openURL'
import type { ScreenProps } from '~/navigation'
import type { ServiceError } from '~/platform'
import { alert } from '~/platform/ui'
import { Screen } from '~/ui/Screen'
import { strings } from '~/ui/strings'
import { useUi } from '~/ui/uiConfig'
import { askFirst, ButtonRow, Gap, TextEditor } from '../kit'

const log = named('account/UserScreen')

/** The address that the user signs in with, and what can be done about it. */
export function UserScreen({ navigation }: ScreenProps<'/account/user'>) {
  const { barnRed } = useUi().color
  const user = useRootModel()?.user()
  // Past this point the rows and their handlers can rely on a user.
  if (!user) return null
  return (
    <Screen>
      <Rows>
        <TextEditor hideTopSep label="Email" tagSecret value={user.email} />
        <ButtonRow label="Reset Password" onPress={() => offer(resetMail, user)} tagClick="resetPassword_userSelf" />
        <ButtonRow
          label="Change Email Address"
          onPress={() => openURL(faqChangeEmailUrl)}
          tagClick="changeEmail_userSelf"
        />
        {user.auth.currentUser?.emailVerified === false && (
          <ButtonRow
            label="Verify Email Address"
            onPress={() => offer(verifyMail, user)}
            tagClick="verifyEmail_userSelf"
          />
        )}
      </Rows>
      <Gap height={16} />
      <Rows>
        <ButtonRow
          label="Delete account"
          labelColor={barnRed}
          onPress={() => navigation.navigate('/account/user/delete')}
          tagClick="deleteUserSelf_userSelf"
        />
      </Rows>
    </Screen>
  )
}

/**
 * Built when the module loads, before a user is known, which is why send takes the user as an
 * argument.
 */
const resetMail = {
  name: 'password reset email',
  title: 'Send Password Reset Email?',
  question: [
    'After resetting your password, all devices using this account will be logged out.',
    'Send a password reset email?',
  ],
  send: (user: UserModel) => user.sendPasswordResetEmail(),
  sentTitle: 'Password Reset Sent',
  sentText: 'Check your email and follow the instructions in the message to reset your password.',
  keptText: strings.screen.resetPassword.kept.label,
}
/**
 * Typed after resetMail, so a text or call that offer needs can't be forgotten here.
 */
const verifyMail: typeof resetMail = {
  name: 'verification email',
  title: 'Send Email Verification Link?',
  question: ['You can verify your email address by clicking the link in the email.', 'Send a new link?'],
  send: (user) => user.sendVerificationEmail(),
  sentTitle: 'Verification Link Sent',
  sentText: 'Check your email and click the new link to complete verification.',
  keptText: 'This server sends no emails. Ask whoever runs it for the link that verifies your address.',
}

/**
 * Nothing is sent by pressing the row itself: send runs in the callback handed to askFirst.
 */
function offer(
  { keptText, name, question, send, sentText, sentTitle, title }: typeof resetMail,
  user: UserModel,
): void {
  // A send that resolves to undefined counts as mailed. With { sendsMail: false } the alert is "No
  // Email Sent" and keptText says how to go on without a mail.
  const tell = ({ sendsMail } = { sendsMail: true }) =>
    sendsMail ? alert(sentTitle, sentText) : alert('No Email Sent', keptText)
  const fail = (error: ServiceError) => {
    log.error(`Error sending ${name} (userKey=${user.userKey})`, error)
    // Begins with a space and ends with a full stop so that it fits between two sentences; for
    // other errors it is empty and leaves no gap.
    const reason = error.code === 'auth/network-request-failed' ? ` ${strings.error.form.disconnectedNetwork}.` : ''
    alert('Error', `There was an error sending the ${name}.${reason}\n\nTry again later or contact support.`)
  }
  // Passing fail as the second argument of then limits it to a failed send; an error thrown inside
  // tell would not be reported as a mail that failed.
  askFirst(title, question, 'Send', () => send(user).then(tell, fail))
}
