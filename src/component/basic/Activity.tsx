import { ActivityIndicator, type ActivityIndicatorProps, Text, View } from '~/platform/ui'
import type { Style } from '~/ui/style'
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
        <Text
          style={{
            color: kuviBlueWhite,
            fontFamily: ui.fontFamily.sansSerif,
            fontSize: 17,
            lineHeight: 22,
            marginLeft: 8,
          }}
        >
          {label}
        </Text>
      ) : null}
    </View>
  )
}

const row = { alignItems: 'center', flexDirection: 'row', justifyContent: 'center', paddingVertical: 20 } as const
