import { useEffect } from 'react'
import { Logo } from '~/onboard/kit/Logo'
import { Animated, Easing, useAnimatedValue, View } from '~/platform/ui'
import { Screen } from '~/ui/Screen'
import { uiConfig } from '~/ui/uiConfig'

const ui = uiConfig.dark
const breath = { duration: 1200, easing: Easing.inOut(Easing.ease), isInteraction: false, useNativeDriver: false }

/** Covers every moment in which the app doesn't know yet what to show. Most are so short that the logo never appears. */
export function SplashScreen() {
  const opacity = useAnimatedValue(0)
  useEffect(() => {
    const breathe = Animated.loop(
      Animated.sequence([Animated.timing(opacity, { ...breath, toValue: 1 }), Animated.timing(opacity, { ...breath, toValue: 0 })]),
    )
    // at a start, the page has shown the same logo before
    const timer = setTimeout(() => breathe.start(), Math.max(0, 600 - performance.now()))
    return () => {
      clearTimeout(timer)
      breathe.stop()
    }
  }, [opacity])
  return (
    <Screen safeAreaInset={{}} scroll={false} style={{ alignItems: 'center', backgroundColor: ui.color.warmNeutral, paddingHorizontal: 20 }} ui={ui}>
      <View style={{ flexShrink: 1, height: 64 }} />
      <Animated.View
        style={{ alignItems: 'center', flexBasis: 340, flexGrow: 1, flexShrink: 1, justifyContent: 'center', maxWidth: '100%', opacity }}
      >
        <Logo style={{ marginBottom: 72, marginTop: 6 }} ui={ui} />
      </Animated.View>
      <View style={{ height: 152 }} />
    </Screen>
  )
}
