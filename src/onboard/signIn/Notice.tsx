import { privacyPolicyUrl, termsOfServiceUrl } from '~/client/constants'
import { named } from '~/client/log'
import { platform } from '~/platform'
import { Text, View } from '~/platform/ui'
import { TouchableView } from '~/ui/touchable'
import { uiChar, useUi } from '~/ui/uiConfig'

const log = named('onboard/signIn')

/** A failure only leaves a line in the log: no app may be there for the address. */
export const openURL = (url: string): Promise<void> =>
  platform.host.openURL(url).catch((error) => log.warn(`openURL('${url}')`, error))

/** What the user agrees to with an account. */
export function Notice() {
  const { color, fontFamily } = useUi()
  const text = {
    color: color.kuviBlueWhite,
    fontFamily: fontFamily.sansSerif,
    fontSize: 12,
    lineHeight: 18,
    textAlign: 'center',
  } as const
  const link = (label: string, url: string, name: string) => (
    <TouchableView accessibilityRole="link" hitSlop={slop} onPress={() => openURL(url)} tagClick={name} testID={name}>
      <Text style={[text, { textDecorationLine: 'underline' }]}>{label.replaceAll(' ', uiChar.nbsp)}</Text>
    </TouchableView>
  )
  return (
    <View>
      <Text style={text}>By creating an account, you agree to Kuvi's</Text>
      <View style={{ flexDirection: 'row', justifyContent: 'center' }}>
        {link('Privacy Policy', privacyPolicyUrl, 'privacyPolicy')}
        <Text style={[text, { whiteSpace: 'pre' } as object]}> and </Text>
        {link('Terms of Service', termsOfServiceUrl, 'termsOfService')}
        <Text style={text}>.</Text>
      </View>
    </View>
  )
}

const slop = { bottom: 20, left: 10, right: 10, top: 20 }
