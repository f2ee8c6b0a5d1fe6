/*
 * Shows a spinner with an optional text beside it, in a row announced politely to screen readers
 * when it changes. `style` and `testID` go to the row, the remaining properties to the spinner,
 * where a `color` from the caller replaces the theme's. An empty label draws no text.
 */
import { ActivityIndicator, type ActivityIndicatorProps, View } from '~/platform/ui'
import type { Style } from '~/ui/style'
import { Body } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'

export interface ActivityProps extends Omit<ActivityIndicatorProps, 'style'> {
  label?: string
  style?: Style
}

/** Says that something is being worked on. */
export function Activity({ label, style, testID, ...props }: ActivityProps) {
  const ui = useUi()
  const { kuviBlueWhite } = ui.color
  return (
    <View accessibilityLiveRegion="polite" style={[row, style]} testID={testID}>
      <ActivityIndicator color={kuviBlueWhite} {...props} />
      {label ? (
        <Body lineHeight={22} size={17} style={{ marginLeft: 8 }}>
          {label}
        </Body>
      ) : null}
    </View>
  )
}

const row = { alignItems: 'center', flexDirection: 'row', justifyContent: 'center', paddingVertical: 20 } as const
