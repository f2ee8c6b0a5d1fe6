/*
 * Asks whether notifications may be sent, and moves on with either answer. The call to the
 * notification module comes first and the answer is recorded after it, whether that call succeeded
 * or not.
 */
import { named } from '~/client/log'
import { requestPermissions, setPromptedPermissions } from '~/native/notification'
import { useOnboarding } from '~/onboard/postAuth'
import { useLogOutOnBack } from '~/router/logOut'
import { Question } from './Question'

const log = named('onboard/postAuth/CreateNotificationScreen')

export function CreateNotificationScreen() {
  useLogOutOnBack()
  const { params, setNotificationsRequested } = useOnboarding()
  // never locked: a question of the system's that nobody answers must not hold up "Not Now"
  const answer = (notificationPermissionRequested: boolean) => async () => {
    try {
      await (notificationPermissionRequested ? requestPermissions() : setPromptedPermissions())
    } catch (error) {
      // Caught here so that a failed call can't keep the user on this question: the line after the
      // block still runs.
      log.error('handleSubmit error', error)
    }
    // True means that the user chose to be asked by the system, not that permission was granted;
    // the result of requestPermissions is dropped.
    void setNotificationsRequested({ notificationPermissionRequested })
  }
  return (
    <Question
      answers={[
        { label: 'Enable Notifications', onPress: answer(true), tagClick: 'enable_createNotify', testID: 'enable' },
        { label: 'Not Now', onPress: answer(false), secondary: true, tagClick: 'skip_createNotify', testID: 'skip' },
      ]}
      icon="alarm"
      title={
        params.pregnancyOnly
          ? 'Don’t miss important updates. Turn on notifications to stay informed.'
          : 'Forgot a timer was running?  Turn on notifications and we’ll remind you.'
      }
    />
  )
}
