/*
 * Lists the legal documents: the terms and the privacy policy are opened by URL, while the open
 * source list is a screen of the app and is reached by navigation.
 */
import { privacyPolicyUrl, termsOfServiceUrl } from '~/client/constants'
import { Rows } from '~/kit/sheet'
import { openURL } from '~/native/openURL'
import type { ScreenProps } from '~/navigation'
import { Screen } from '~/ui/Screen'
import { Row } from '../kit'

export function LegalScreen({ navigation }: ScreenProps<'/account/legal'>) {
  return (
    <Screen>
      <Rows>
        <Row label="Terms of Service" onPress={() => openURL(termsOfServiceUrl)} />
        <Row label="Privacy Policy" onPress={() => openURL(privacyPolicyUrl)} />
        <Row label="Open Source Software" onPress={() => navigation.navigate('/account/legal/software')} />
      </Rows>
    </Screen>
  )
}
