import { memo, useState } from 'react'
import { Logo } from '~/component/Logo'
import { StyleSheet, View, type ViewStyle } from '~/platform/ui'
import { Screen } from '~/ui/Screen'
import { StillLoading, useLater } from '~/ui/StillLoading'
import { Themed, uiConfig } from '~/ui/uiConfig'

const DELAY_MILLIS = 600
// at a start, the page has shown the same logo before: it goes on breathing
let isStart = true

/** Covers every moment in which the app doesn't know yet what to show. Most are so short that the logo never appears. */
export const SplashScreen = memo(() => {
  const [animationDelay] = useState(() => `${DELAY_MILLIS - (isStart ? Math.round(performance.now()) : 0)}ms`)
  isStart = false
  const isLate = useLater()
  return (
    <Themed ui={uiConfig.dark}>
      <Screen safeAreaInset={{}} scroll={false} style={{ alignItems: 'center', paddingHorizontal: 20 }}>
        <View style={{ flexShrink: 1, height: 64 }} />
        <View style={[styles.breathing, { animationDelay } as ViewStyle]}>
          <Logo style={{ marginBottom: 72, marginTop: 6 }} />
        </View>
        <View style={{ height: 152 }}>{isLate && <StillLoading />}</View>
      </Screen>
    </Themed>
  )
})

const styles = StyleSheet.create({
  breathing: {
    alignItems: 'center',
    flexBasis: 340,
    flexGrow: 1,
    flexShrink: 1,
    justifyContent: 'center',
    maxWidth: '100%',
    opacity: 0,
    // by the browser, beside the app's own thread: drawn by the app, each frame would hold up the start that it covers
    animationDirection: 'alternate',
    animationDuration: '1.2s',
    animationIterationCount: 'infinite',
    animationKeyframes: { to: { opacity: 1 } },
    animationTimingFunction: 'ease-in-out',
  } as ViewStyle,
})
