import type { ReactNode } from 'react'
import { StyleSheet, View, type ViewStyle } from '~/platform/ui'
import type { Style } from '~/ui/style'
import { Heading } from '~/ui/text'
import { scr } from '~/ui/uiConfig'
import { screenMargin } from '../kit'

export function Slide({ children, label, style }: { children: ReactNode; label: string; style?: Style }) {
  return (
    <View style={{ flex: 1 }}>
      <Heading center lineHeight={scr(37, 32)} size={scr(30, 26)} style={{ paddingHorizontal: screenMargin }}>
        {label}
      </Heading>
      <View style={[{ flex: 1, minHeight: 0 }, style]}>{children}</View>
    </View>
  )
}

/**
 * An endless animation, by moments in milliseconds of one round. The browser runs it beside the app's own thread, so it costs the app nothing
 * and holds nothing up.
 */
export function loop(total: number, moments: { readonly [millis: number]: object }, delay = 0): ViewStyle {
  const keyframes = Object.entries(moments).map(([millis, style]) => [`${(100 * Number(millis)) / total}%`, style])
  const animation = {
    animationDelay: `${delay}ms`,
    animationDuration: `${total}ms`,
    animationIterationCount: 'infinite',
    animationKeyframes: Object.fromEntries(keyframes),
    animationPlayState: 'var(--slides, running)',
    animationTimingFunction: sine,
  } as ViewStyle
  // the toolkit only makes keyframes of styles that it is told about before they are drawn
  return StyleSheet.create({ animation }).animation
}

const sine = 'cubic-bezier(0.37, 0, 0.63, 1)'
