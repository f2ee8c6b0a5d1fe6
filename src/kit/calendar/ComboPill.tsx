import type { ReactNode } from 'react'
import { LinearGradient, type StyleProp, View, type ViewStyle } from '~/platform/ui'

interface Props {
  color: string
  /** For a record of two kinds at once, e.g. a diaper both wet and dirty: the left half, parted from the right by a slant. */
  halfColor?: string
  style?: StyleProp<ViewStyle>
  children?: ReactNode
}

export function ComboPill({ color, halfColor, style, children }: Props) {
  if (!halfColor) return <View style={[style, { backgroundColor: color }]}>{children}</View>
  return (
    <LinearGradient
      colors={[halfColor, color]}
      locations={[0.5, 0.5]}
      start={{ x: 0, y: 0 }}
      end={{ x: 1, y: 1 }}
      style={style}
    >
      {children}
    </LinearGradient>
  )
}
