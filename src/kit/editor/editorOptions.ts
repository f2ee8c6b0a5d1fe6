import type { TrackTypeKey } from '~/commons/types'
import type { EditorNavigationOptions, EditorNavOptsProps } from '~/component'
import { TrackType, type TrackTypeItem } from '~/track'
import { uiConfig } from '~/ui/uiConfig'

/** The header of an editor: its kind's name on its kind's colour. */
export const editorOptions =
  (trackTypeKey: TrackTypeKey, more?: EditorNavigationOptions) =>
  (props: EditorNavOptsProps): EditorNavigationOptions => {
    const { color } = uiConfig(props)
    const type: TrackTypeItem = TrackType.byKey[trackTypeKey]
    // the kind's colour is light at night too, when the theme's own grey would vanish on it
    const headerStyle = { backgroundColor: color[type.colorKey], disabledColor: color.std.charcoal50 }
    return {
      headerShown: false,
      headerStyle,
      headerTitleStyle: { color: color.kuviBlueDark },
      title: type.labelEditor ?? type.label,
      ...more,
    }
  }
