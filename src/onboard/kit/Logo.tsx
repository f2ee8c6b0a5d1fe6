import { Image } from '~/platform/ui'
import type { ImageSource } from '~/static'
import type { Style } from '~/ui/style'
import { type Ui, useUi } from '~/ui/uiConfig'

const wordmark: ImageSource = {
  name: 'onboard/splash_logo',
  width: 327,
  height: 73,
  svg: '<text x="163.5" y="56" text-anchor="middle" font-family="SelfModern-Text, Georgia, serif" font-size="66" letter-spacing="2" fill="currentColor">Kuvi</text>',
}

/** The product's name as its mark; never wider than what it stands in. */
export function Logo({ style, ui: given }: { style?: Style; ui?: Ui | undefined }) {
  const { color } = useUi({ ui: given })
  return <Image accessibilityLabel="Kuvi" source={wordmark} style={[size, { tintColor: color.kuviBlueWhite }, style] as never} />
}
export default Logo

const size = { aspectRatio: 327 / 73, maxWidth: '100%', width: 327 } as const
