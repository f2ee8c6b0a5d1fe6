import { type ReactNode, useEffect, useRef } from 'react'
import { Animated, Easing, type StyleProp, useAnimatedValue, type ViewStyle } from '~/platform/ui'

interface Props {
  shown: boolean
  /** False: switches at once, for a picture that is taken right away. */
  animated?: boolean
  style?: StyleProp<ViewStyle>
  children?: ReactNode
}

/** Fades in and out when `shown` changes. Takes no presses. */
export function Fade({ shown, animated = true, style, children }: Props) {
  const opacity = useAnimatedValue(Number(shown))
  const was = useRef(shown)
  useEffect(() => {
    if (was.current === shown) return
    was.current = shown
    const easing = Easing.out(Easing.poly(4))
    if (animated)
      Animated.timing(opacity, { toValue: Number(shown), duration: 300, easing, useNativeDriver: false }).start()
    else opacity.setValue(Number(shown))
  }, [shown, animated, opacity])
  return <Animated.View style={[style, { opacity, pointerEvents: 'none' }]}>{children}</Animated.View>
}
