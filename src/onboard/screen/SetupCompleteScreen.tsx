import { named } from '~/client/log'
import { tagEvent } from '~/client/tag'
import { Button } from '~/component'
import { useUserSelf } from '~/component/model'
import { checkPermissions } from '~/native/notification'
import { useOnboarding } from '~/onboard/postAuth'
import { useLogOutOnBack } from '~/router/logOut'
import { BodyText, ColumnHeader, ColumnScreen } from '../kit'
import { WelcomeHero } from './WelcomeHero'

const log = named('onboard/postAuth/SetupCompleteScreen')

/** The end of the questions. */
export function SetupCompleteScreen() {
  useLogOutOnBack()
  const { userSelf, rootModel } = useUserSelf()
  const { params, setSetupCompleteAcknowledged } = useOnboarding()
  const name = userSelf?.name?.trim()

  const start = async () => {
    try {
      if (params.notificationPermissionRequested) {
        const { alert } = await checkPermissions()
        if (alert) void rootModel?.user().pushTokenManager().updateToken()
        tagEvent('permission_notification', { result: alert ? 'grant' : 'deny' })
      }
    } catch (error) {
      log.error('handleSubmit error', error)
    }
    void setSetupCompleteAcknowledged()
  }

  return (
    <ColumnScreen safeAreaInset={{ top: 'clear', bottom: 'clear' }} style={{ paddingTop: 40 }}>
      <ColumnHeader title={name ? `Welcome to the Kuvi family, ${name}!` : 'Welcome to the Kuvi family!'} />
      <WelcomeHero />
      <BodyText>
        The first months are a blur of short nights, small firsts and long feeds. I made Kuvi so that nobody has to keep
        all of it in their head at three in the morning.
      </BodyText>
      <BodyText style={{ marginTop: 0 }}>
        Write down what helps you, leave out the rest, and be kind to yourself. You are doing great.
      </BodyText>
      <Button
        label="Start now"
        onPress={start}
        style={{ marginTop: 16 }}
        tagClick="set_setupCompleteAcknowledged"
        testID="continue"
      />
    </ColumnScreen>
  )
}
