import { View, type ViewProps } from '~/platform/ui'
import { useUi } from '~/ui/uiConfig'

/** A dot at the top right corner of its parent: there is something new. */
export function Badge({ style, ...props }: ViewProps) {
  const ui = useUi()
  return (
    <View
      {...props}
      style={[dot, { backgroundColor: ui.color.barnRed, borderColor: ui.std.color.whiteSurface }, style]}
    />
  )
}

const dot = { borderRadius: 4, borderWidth: 0.5, height: 8, position: 'absolute', right: 0, top: 0, width: 8 } as const
