import { Screen as BaseScreen, type ScreenFrameProps } from '~/ui/Screen'
import { useUi } from '~/ui/uiConfig'

/** The app's screen as editors use it: the open field stays above the keyboard. */
export function KeyboardScreen({ errorStyle, style, ...props }: ScreenFrameProps) {
  const ground = { backgroundColor: useUi().color.warmNeutral }
  return <BaseScreen keyboardAvoiding {...props} errorStyle={[ground, errorStyle]} style={[ground, style]} />
}
