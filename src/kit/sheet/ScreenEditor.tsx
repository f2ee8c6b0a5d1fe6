import { KeyboardScreen } from './KeyboardScreen'
import { ScreenSheet, type ScreenSheetProps } from './ScreenSheet'

/** The frame of an editor: a sheet, unless the navigator draws the header. */
export function ScreenEditor(props: ScreenSheetProps) {
  return props.navigationOptions?.headerShown === false ? <ScreenSheet {...props} /> : <KeyboardScreen {...props} />
}
