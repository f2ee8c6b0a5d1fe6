import { Image } from '~/platform/ui'
import type { ImageSource } from '~/static'
import type { Style } from '~/ui/style'
import { type Ui, useUi } from '~/ui/uiConfig'

/** Outlines in place of text: the splash shows it before any font is there. */
export const moon =
  'M47 4.5A33 33 0 1 0 70 54.5 27 27 0 0 1 47 4.5ZM27.4 31.5A5.8 5.8 0 0 1 16.6 31.5A1.1 1.1 0 0 1 18.8 30.7A3.4 3.4 0 0 0 25.2 30.7A1.1 1.1 0 0 1 27.4 31.5ZM32.8 45.8A6.2 6.2 0 0 1 23.2 44.6A1.1 1.1 0 0 1 25.2 43.4A3.9 3.9 0 0 0 31.2 44.2A1.1 1.1 0 0 1 32.8 45.8ZM56 21a4 4 0 1 0-8 0 4 4 0 0 0 8 0Z'
const name =
  'M162 66.2 169.2 67.9V69H143V67.9L151.4 66.2L121.8 35.5H116.7V33.1H122L152.1 6.1L143.5 4.4V3.2H163.9V4.4L155.8 6L124.1 34.1L127.8 30.8ZM119.4 6.1V66.1L127.6 67.9V69H103V67.9L111.3 66.1V6.1L103 4.4V3.2H127.6V4.4ZM185.3 54.3Q185.3 57.9 186.4 60.2Q187.5 62.5 189.7 63.6Q192 64.6 195.6 64.6Q199.4 64.6 202.9 63.5Q206.5 62.3 208.8 60.8L209.4 61.7Q205.9 64.3 203.3 65.9Q200.7 67.5 198.6 68.4Q196.6 69.3 194.7 69.6Q192.9 69.9 190.8 69.9Q184.1 69.9 181.1 66.4Q178.1 62.8 178.1 55V25.3L169.6 23.8V22.2L185.8 21.4L185.3 25.2ZM207 70.3V61.9V25.3L198.5 23.8V22.2L214.7 21.4L214.3 25.2V64.9Q214.7 65 215.7 65.3Q216.6 65.6 217.8 66Q219 66.4 220.1 66.7Q221.3 67.1 222 67.3V68.2L207.3 70.3ZM270.3 24.3 251.5 70.2H250.5L229.8 24.7L223.7 23.1V21.9H244.4V23.1L237.7 24.6L254.5 62L252.6 62.6L267.1 24.4L260.6 23.1V21.9H276V23.1ZM290.3 12.2Q287.7 12.2 286.2 10.4Q284.7 8.7 284.7 6.5Q284.7 4.4 286.2 2.8Q287.7 1.2 290.3 1.2Q292.8 1.2 294.3 2.8Q295.7 4.4 295.7 6.5Q295.7 8.7 294.3 10.4Q292.8 12.2 290.3 12.2ZM294.5 20.5V28V66.7L301.1 68V69H280.7V68L287.3 66.7V28.2Q286.8 28 285.7 27.4Q284.7 26.8 283.3 26.1Q281.9 25.4 280.5 24.7V23.9L294.3 20.5Z'
const logo: ImageSource = {
  name: 'onboard/splash_logo',
  width: 327,
  height: 73,
  svg: `<g transform="translate(8 0)" fill="currentColor"><path fill-rule="evenodd" d="${moon}"/><path d="${name}"/></g>`,
}

/** The sleeping moon and the product's name; never wider than what it stands in. */
export function Logo({ style, ui: given }: { style?: Style; ui?: Ui | undefined }) {
  const { color } = useUi({ ui: given })
  return <Image accessibilityLabel="Kuvi" source={logo} style={[size, { tintColor: color.kuviBlueWhite }, style] as never} />
}

const size = { aspectRatio: 327 / 73, height: 'auto', maxWidth: '100%', width: 327 } as const
