/*
 * Lets the user choose reminders, live activities and product updates. The first two mirror
 * permissions of the phone, so a press asks the phone and the value comes back through the hooks.
 * Product updates are stored with the user instead. The list of babies appears only once live
 * activities are permitted.
 */
import { named } from '~/client/log'
import { CheckboxEditor } from '~/component'
import {
  useLiveActivityPermission,
  useNotificationPermissionRequest,
  useRootModel,
  useUserSelf,
} from '~/component/model'
import { Rows } from '~/kit/sheet'
import { platform } from '~/platform'
import { Screen } from '~/ui/Screen'
import { CaregiverLiveActivities } from './CaregiverLiveActivities'
import { withSentence } from './withSentence'

const log = named('account/CommunicationPreferencesScreen')

/** What the user may be sent. The switches of permissions show the permission, never the press. */
export function CommunicationPreferencesScreen() {
  const user = useRootModel()?.user()
  const { userSelf } = useUserSelf()
  const { notificationPermission, onRequestNotificationPermission } = useNotificationPermissionRequest()
  const { hasLiveActivityPermission, liveActivityPermission, onRequestLiveActivityPermission } =
    useLiveActivityPermission()
  // Reminders need both permissions: with alerts allowed but alarms refused, the box stays empty
  // and a press asks again. It is empty too while the answer is pending.
  const mayNotify = notificationPermission?.alert && notificationPermission.alarm

  // The stored flag is the opposite of the switch, so on writes false. Turning it on also renews
  // the push token; turning it off leaves the token alone. Neither call is awaited, and a failed
  // write is logged.
  const handleUpdatesChange = (on: boolean) => {
    user
      ?.userSelf()
      .disableEmailNotifications(!on)
      .catch((error) => log.error('Failed to update product updates', error))
    if (on) void user?.pushTokenManager().updateToken()
  }
  // With the permission granted, a press on Reminders opens the phone's settings, where it can be
  // taken back; otherwise it asks for it. Product updates show as on unless the flag is explicitly
  // true, also while the user is still loading.
  return (
    <Screen>
      <Rows>
        <CheckboxEditor
          {...withSentence('Get alerts for timers you set.')}
          label="Reminders"
          onChange={() => (mayNotify ? platform.host.openSettings('notifications') : onRequestNotificationPermission())}
          tagClick="communication_preferences_reminders"
          value={mayNotify}
        />
        {liveActivityPermission?.supported && (
          <CheckboxEditor
            {...withSentence("Show timers while they're running.")}
            label="Live activities"
            onChange={onRequestLiveActivityPermission}
            tagClick="live_activities_preferences"
            value={hasLiveActivityPermission}
          />
        )}
      </Rows>
      {hasLiveActivityPermission && <CaregiverLiveActivities />}
      <Rows>
        <CheckboxEditor
          {...withSentence('Stay up to date on new features and more.')}
          label="Product updates"
          onChange={handleUpdatesChange}
          tagClick="communication_preferences_updates"
          value={userSelf?.disabledEmailNotifications !== true}
        />
      </Rows>
    </Screen>
  )
}
