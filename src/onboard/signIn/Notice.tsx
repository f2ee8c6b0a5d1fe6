import { privacyPolicyUrl, termsOfServiceUrl } from '~/client/constants'
import { openURL } from '~/native/openURL'
import { View } from '~/platform/ui'
import { Caption, type TextProps } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { uiChar } from '~/ui/uiConfig'

/** What the user agrees to with an account. */
export function Notice() {
  const link = (label: string, url: string, name: string) => (
    <TouchableView accessibilityRole="link" hitSlop={slop} onPress={() => openURL(url)} tagClick={name} testID={name}>
      <Small style={{ textDecorationLine: 'underline' }}>{label.replaceAll(' ', uiChar.nbsp)}</Small>
    </TouchableView>
  )
  return (
    <View>
      <Small>By creating an account, you agree to Kuvi's</Small>
      <View style={{ flexDirection: 'row', justifyContent: 'center' }}>
        {link('Privacy Policy', privacyPolicyUrl, 'privacyPolicy')}
        <Small style={{ whiteSpace: 'pre' } as object}> and </Small>
        {link('Terms of Service', termsOfServiceUrl, 'termsOfService')}
        <Small>.</Small>
      </View>
    </View>
  )
}

const Small = (props: TextProps) => <Caption center lineHeight={18} size={12} {...props} />

const slop = { bottom: 20, left: 10, right: 10, top: 20 }
