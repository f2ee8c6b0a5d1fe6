import { Screen as BaseScreen, type ScreenProps } from '~/ui/Screen'
import { useUi } from '~/ui/uiConfig'

export type { ScreenProps }

/** The app's screen as editors use it: the open field stays above the keyboard. */
export function Screen({ errorStyle, style, ...props }: ScreenProps) {
  const ground = { backgroundColor: useUi(props).color.warmNeutral }
  return <BaseScreen keyboardAvoiding {...props} errorStyle={[ground, errorStyle]} style={[ground, style]} />
}
