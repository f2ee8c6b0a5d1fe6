import { Image } from '~/platform/ui'
import { image } from '~/static'
import { useUi } from '~/ui/uiConfig'

/** Which way an amount has changed. It stands on a trend's colour, which is light in both themes. */
export function UpDownImage({ value }: { value: number }) {
  const tintColor = useUi().color.std.kuviBlueWhite
  const transform = [{ scaleY: Math.sign(value) }]
  return <Image source={image('symbol_arrowup')} style={{ height: 16, tintColor, transform, width: 16 }} />
}
