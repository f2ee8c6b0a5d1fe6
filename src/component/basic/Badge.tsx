import { View, type ViewProps } from '~/platform/ui'
import { type Ui, useUi } from '~/ui/uiConfig'

/** A dot at the top right corner of its parent: there is something new. */
export function Badge({ style, ui: given, ...props }: ViewProps & { ui?: Ui }) {
  const ui = useUi({ ui: given })
  return (
    <View
      {...props}
      style={[dot, { backgroundColor: ui.color.barnRed, borderColor: ui.std.color.whiteSurface }, style]}
    />
  )
}

const dot = { borderRadius: 4, borderWidth: 0.5, height: 8, position: 'absolute', right: 0, top: 0, width: 8 } as const
