/*
 * Leads to the pages for the login and for communication, switches dark mode and puts the log-out
 * button into the header. Dark mode is read from and written to this device's configuration, while
 * the button needs the root model that the same hook provides.
 */
import { useLayoutEffect } from 'react'
import { CheckboxEditor, HeaderButton } from '~/component'
import { useLocalConfig } from '~/component/model'
import { Rows } from '~/kit/sheet'
import type { ScreenProps } from '~/navigation'
import { platform } from '~/platform'
import { logOut } from '~/router/logOut'
import { Screen } from '~/ui/Screen'
import { useUi } from '~/ui/uiConfig'
import { BodyText, Row } from '../kit'

/** The user's own settings, and the way out of the account. */
export function SettingsScreen({ navigation }: ScreenProps<'/account/settings'>) {
  // Read here because hooks can't be called within the effect; as a dependency, it redraws the
  // button when the colours change.
  const color = useUi().color.kuviBlueWhite
  const { localConfig, onChange_localConfig, rootModel } = useLocalConfig()
  // A layout effect, so that the button is set before the screen is painted. It runs again when
  // the root model changes; otherwise a press would log out with the model of an earlier render.
  useLayoutEffect(() => {
    navigation.setOptions({
      headerRight: () => (
        <HeaderButton label="Log Out" onPress={() => logOut(rootModel)} style={{ color }} testID="logOut" />
      ),
    })
  }, [color, navigation, rootModel])
  // a phone that is dark all day leaves nothing to choose
  const offersDark = platform.host.colorScheme() !== 'dark'
  // The checkbox and the sentence that explains it come and go together. Until the configuration
  // has loaded, the box is empty.
  return (
    <Screen>
      <Rows>
        <Row
          label="Email & password"
          onPress={() => navigation.navigate('/account/user')}
          tagClick="profile_settings"
          tagSecretLabel
        />
        <Row
          label="Communication preferences"
          onPress={() => navigation.navigate('/account/settings/communication')}
          tagClick="communication_preferences_settings"
          tagSecretLabel
        />
        {offersDark && (
          <CheckboxEditor
            label="Dark Mode"
            onChange={(dark) => onChange_localConfig({ dark })}
            tagClick="darkmode_settings"
            testID="dark"
            value={localConfig?.dark === true}
          />
        )}
      </Rows>
      {offersDark && <BodyText size={13}>Dark mode is enabled during nighttime hours.</BodyText>}
    </Screen>
  )
}
