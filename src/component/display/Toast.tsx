/*
 * Takes a text from the route's `toast` parameter, shows it as a fading pill and removes it after
 * `DURATION`. A text that arrives while the screen is unfocused stays in the route until the focus
 * event picks it up, and a blur drops the one on display. `Toast` supplies navigation and route
 * from hooks, while `ToastBase` takes them as props.
 */
import { useRoute } from '@react-navigation/native'
import { useEffect, useRef, useState } from 'react'
import { type Navigation, useNavigation } from '~/navigation'
import { StyleSheet, View, type ViewStyle } from '~/platform/ui'
import { partitionStyle, type Style } from '~/ui/style'
import { Body } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'
import { shadow } from '../basic/shadow'

interface ToastProps {
  style?: Style
}
export interface ToastBaseProps extends ToastProps {
  navigation: Pick<Navigation, 'addListener' | 'isFocused' | 'setParams'>
  route: { readonly params?: object }
}

/** A short message that another screen sends with the route parameter `toast`. */
export function Toast(props: ToastProps) {
  return <ToastBase {...props} navigation={useNavigation()} route={useRoute()} />
}

export function ToastBase({ navigation, route, style }: ToastBaseProps) {
  const ui = useUi()
  const { toast } = (route.params ?? {}) as { toast?: unknown }
  const [shown, setShown] = useState<{ id: number; label: string } | null>(null)

  // Reassigned on each render, so the focus listener, which is registered once per navigation
  // object, reads the current `toast` and not the one from the render that registered it.
  const start = useRef(() => {})
  start.current = () => {
    if (typeof toast !== 'string' || !toast || !navigation.isFocused()) return
    // A new object each time, so the timer effect restarts even for an equal text. The id rises
    // from 1 to 2 when one toast replaces another.
    setShown((last) => ({ id: (last?.id ?? 0) + 1, label: toast }))
    // taken out of the route: the same text may come again, and a way back must not repeat it
    navigation.setParams({ toast: null })
  }
  // Clearing the parameter changes `toast` to null and runs this again without effect; that change
  // is what lets the same text trigger it a second time.
  useEffect(() => {
    if (toast) start.current()
  }, [toast])
  useEffect(() => {
    const removers = [
      navigation.addListener('focus', () => start.current()),
      navigation.addListener('blur', () => setShown(null)),
    ]
    return () => {
      for (const remove of removers) remove()
    }
  }, [navigation])
  // The cleanup cancels the previous toast's timer, which would otherwise cut its successor short.
  useEffect(() => {
    if (!shown) return
    const timer = setTimeout(() => setShown(null), DURATION)
    return () => clearTimeout(timer)
  }, [shown])

  const [textStyle, pillStyle] = partitionStyle(style, 'text')
  return (
    // there before its text is, or screen readers miss the message
    <View accessibilityLiveRegion="polite" style={layer}>
      {shown && (
        // the key starts the motion again for a text that takes another's place
        <View
          key={shown.id}
          style={[styles.pill, { backgroundColor: ui.color.kuviBlueLight }, shadow(ui, 0.24), pillStyle]}
        >
          <Body center color="whiteWhite" size={15} style={textStyle} weight="medium">
            {shown.label}
          </Body>
        </View>
      )}
    </View>
  )
}

const DURATION = 3500
const layer = {
  alignItems: 'center',
  bottom: 32,
  left: 40,
  pointerEvents: 'none',
  position: 'absolute',
  right: 40,
} as ViewStyle

/**
 * Turns a time into a keyframe percentage: 2500 of 3500 ms gives about 71.4%. The easing holds
 * from this stop to the next.
 */
const at = (millis: number, opacity: number, animationTimingFunction = 'linear') => ({
  [`${(100 * millis) / DURATION}%`]: { animationTimingFunction, opacity },
})
/**
 * Invisible for 500 ms, faded in by 1000, steady until 2500 and gone at 3500. Fill mode `both`
 * keeps the opacity at 0 until the timer removes the pill.
 */
const styles = StyleSheet.create({
  pill: {
    animationDuration: `${DURATION}ms`,
    animationFillMode: 'both',
    animationKeyframes: {
      ...at(0, 0),
      ...at(500, 0, 'ease-out'),
      ...at(1000, 1),
      ...at(2500, 1, 'ease-in'),
      ...at(3500, 0),
    },
    borderRadius: 16,
    paddingHorizontal: 16,
    paddingVertical: 8,
  } as ViewStyle,
})
