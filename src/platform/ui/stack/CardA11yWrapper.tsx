import type { ReactNode } from 'react'
import { StyleSheet, View, type ViewStyle } from 'react-native'

interface Props {
  focused: boolean
  animated: boolean
  isNextScreenTransparent: boolean
  detachCurrentScreen: boolean
  children: ReactNode
}

/**
 * Hides a covered screen; the build puts it in place of the navigator's own (`vite.config.ts`). That one also switches `pointerEvents`,
 * which the card inside switches on again: it stops no press, and has the browser go through all elements of the screen.
 */
export function CardA11yWrapper({ animated, children, detachCurrentScreen, focused, isNextScreenTransparent }: Props) {
  const isHidden = !focused && !animated && !isNextScreenTransparent && detachCurrentScreen
  return (
    <View aria-hidden={!focused} pointerEvents="box-none" style={[StyleSheet.absoluteFill, isHidden && hidden]}>
      {children}
    </View>
  )
}

const hidden = { visibility: 'hidden' } as ViewStyle
