/*
 * Offers the system settings and two actions that ask before they run. Both questions go through
 * `askFirst`, so nothing is sent or reset until its second button is pressed. The report tells the
 * user how it ended, while a reset that fails is only logged.
 */
import { contactEmail } from '~/client/constants'
import { named } from '~/client/log'
import { useRootModel } from '~/component/model'
import { Rows } from '~/kit/sheet'
import { os } from '~/native/device'
import { platform } from '~/platform'
import { alert } from '~/platform/ui'
import { Screen } from '~/ui/Screen'
import { reasonOf, uploadDiagnosticData } from '../develop/uploadDiagnosticData'
import { askFirst, ButtonRow, Gap, Row } from '../kit'

const log = named('account/SettingsAdvancedScreen')
const ONLY_IF_TOLD = 'You should only do this if instructed to by our support team.'

/** What support may ask somebody to do. */
export function SettingsAdvancedScreen() {
  const rootModel = useRootModel()
  // Built inside the component because it needs `rootModel`. While there is no model yet,
  // confirming does nothing.
  const askToReset = () =>
    askFirst(
      'Reset Sync Connection?',
      [
        "Do you want to reset your device's connection to the sync server?",
        'This will cause a full reload of your account data when you reconnect.',
        ONLY_IF_TOLD,
      ],
      'Reset',
      () =>
        rootModel
          ?.user()
          .resync(true)
          .catch((error) => log.error('Error resetting sync connection', error)),
    )
  // The report is offered on iOS only; the reset shows on every platform.
  return (
    <Screen>
      <Rows>
        <Row label="System Settings" onPress={() => platform.host.openSettings()} />
      </Rows>
      <Gap />
      <Rows>
        {os === 'ios' && <ButtonRow label="Send Diagnostic Report…" onPress={askToReport} />}
        <ButtonRow label="Reset Sync Connection…" onPress={askToReset} />
      </Rows>
    </Screen>
  )
}

/**
 * Needs nothing from the component, so it lives outside. The failure handler is the second
 * argument of `then`, so it answers for the upload alone and not for the success alert.
 */
const askToReport = () =>
  askFirst(
    'Send Diagnostic Report?',
    [
      `Do you want to send a diagnostic report from your device to ${contactEmail}?`,
      'The report includes a log of your recent activity inside the app.',
      ONLY_IF_TOLD,
    ],
    'Send',
    () =>
      uploadDiagnosticData().then(
        () => alert('Report Sent', 'Your diagnostic report has been sent.'),
        (error) => alert('Failed', `Your diagnostic report could not be sent. (${reasonOf(error)})`),
      ),
  )
