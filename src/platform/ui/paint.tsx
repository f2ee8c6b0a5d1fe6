import type { ViewProps, ViewStyle } from 'react-native'
import { View } from 'react-native'

interface Point {
  x: number
  y: number
}
export interface LinearGradientProps extends ViewProps {
  colors: readonly string[]
  locations?: readonly number[]
  /** Corners of the view as 0 to 1; by default from top to bottom. */
  start?: Point
  end?: Point
}

export function LinearGradient({
  colors,
  locations,
  start = { x: 0.5, y: 0 },
  end = { x: 0.5, y: 1 },
  style,
  ...props
}: LinearGradientProps) {
  const angle = Math.round((Math.atan2(end.y - start.y, end.x - start.x) * 180) / Math.PI + 90)
  const stops = colors.map((color, at) => (locations ? `${color} ${(locations[at] ?? 0) * 100}%` : color))
  return (
    <View
      {...props}
      style={[style, { backgroundImage: `linear-gradient(${angle}deg, ${stops.join(', ')})` } as ViewStyle]}
    />
  )
}

export interface BlurViewProps extends ViewProps {
  /** 0 to 100. */
  blurAmount?: number
  blurType?: 'light' | 'dark'
  /** Shown instead where the system reduces transparency. */
  reducedTransparencyFallbackColor?: string
}

export function BlurView({
  blurAmount = 10,
  blurType = 'light',
  reducedTransparencyFallbackColor,
  style,
  ...props
}: BlurViewProps) {
  const blur = `blur(${Math.round(blurAmount / 2)}px) saturate(1.6)`
  const look = reduced()
    ? { backgroundColor: reducedTransparencyFallbackColor }
    : {
        backdropFilter: blur,
        WebkitBackdropFilter: blur,
        backgroundColor: blurType === 'dark' ? '#1c1f2899' : '#ffffff99',
      }
  return <View {...props} style={[look as ViewStyle, style]} />
}

const reduced = () => typeof matchMedia === 'function' && matchMedia('(prefers-reduced-transparency: reduce)').matches

export interface DashedHorizontalLineProps extends ViewProps {
  color: string
  /** The pattern starts at the right end, so that the dashes of neighbours meet. */
  originRight?: boolean
}

export function DashedHorizontalLine({ color, originRight, style, ...props }: DashedHorizontalLineProps) {
  const dashes = {
    backgroundImage: `repeating-linear-gradient(to ${originRight ? 'left' : 'right'}, ${color} 0 4px, transparent 4px 8px)`,
  } as ViewStyle
  return <View {...props} style={[{ height: 1 }, dashes, style]} />
}
