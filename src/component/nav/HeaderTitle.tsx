import type { ReactNode } from 'react'
import { type LayoutChangeEvent, Text, View } from '~/platform/ui'
import { partitionStyle, type Style } from '~/ui/style'
import { plat, useUi } from '~/ui/uiConfig'

export interface HeaderTitleProps {
  children?: ReactNode
  subtitle?: string | null
  tintColor?: string
  style?: Style
  subtitleStyle?: Style
  allowFontScaling?: boolean
  onLayout?: (event: LayoutChangeEvent) => void
}

/** The title of a screen, with a small line below where there is one. */
export function HeaderTitle({
  allowFontScaling,
  children,
  onLayout,
  style,
  subtitle,
  subtitleStyle,
  tintColor,
}: HeaderTitleProps) {
  const ui = useUi()
  const [textStyle, boxStyle] = partitionStyle(style, 'text')
  const text = [{ color: tintColor }, textStyle, plat(null, { textAlign: 'left' } as const)]
  // the bar doesn't grow, and has no room for two large lines
  const maxFontSizeMultiplier = subtitle ? 1.25 : undefined
  return (
    <View onLayout={onLayout} style={[{ alignItems: plat('center', 'flex-start') }, boxStyle]}>
      <Text
        accessibilityRole="header"
        allowFontScaling={allowFontScaling}
        aria-level={1}
        maxFontSizeMultiplier={maxFontSizeMultiplier}
        numberOfLines={1}
        style={text}
      >
        {children}
      </Text>
      {subtitle ? (
        <Text
          allowFontScaling={allowFontScaling}
          maxFontSizeMultiplier={maxFontSizeMultiplier}
          numberOfLines={1}
          style={[text, { fontFamily: ui.fontFamily.sansSerif, fontSize: 11, marginTop: 1 }, subtitleStyle]}
        >
          {subtitle}
        </Text>
      ) : null}
    </View>
  )
}
