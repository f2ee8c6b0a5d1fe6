/*
 * Draws the label of a section as a heading on a padded bar; `style` and `labelStyle` come last in
 * their arrays, so what they set wins over the defaults.
 */
import { type StyleProp, Text, type TextStyle, View, type ViewStyle } from 'react-native'

export interface SectionListHeaderProps {
  label: string
  style?: StyleProp<ViewStyle>
  labelStyle?: StyleProp<TextStyle>
}

export function SectionListHeader({ label, style, labelStyle }: SectionListHeaderProps) {
  return (
    <View style={[{ paddingHorizontal: 16, paddingVertical: 8, backgroundColor: 'var(--ui-well)' }, style]}>
      <Text
        accessibilityRole="header"
        style={[{ fontSize: 13, fontWeight: '600', color: 'var(--ui-textSoft)' }, labelStyle]}
      >
        {label}
      </Text>
    </View>
  )
}
