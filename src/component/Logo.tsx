/*
 * Draws the logo as an inline SVG tinted with the theme's colour. The caller's style comes last
 * and can override size and tint.
 */
import { moon, name } from '~/commons/logoPath'
import { Image, type ImageStyle, type StyleProp } from '~/platform/ui'
import type { ImageSource } from '~/static'
import { useUi } from '~/ui/uiConfig'

const logo: ImageSource = {
  name: 'onboard/splash_logo',
  width: 327,
  height: 73,
  svg: `<g transform="translate(8 0)" fill="currentColor"><path fill-rule="evenodd" d="${moon}"/><path d="${name}"/></g>`,
}

/** The sleeping moon and the product's name; never wider than what it stands in. */
export function Logo({ style }: { style?: StyleProp<ImageStyle> }) {
  const { color } = useUi()
  return <Image accessibilityLabel="Kuvi" source={logo} style={[size, { tintColor: color.kuviBlueWhite }, style]} />
}

/**
 * Height follows from the width: in a parent 200 wide, the logo is about 45 high.
 */
const size = { aspectRatio: 327 / 73, height: 'auto', maxWidth: '100%', width: 327 } as const
