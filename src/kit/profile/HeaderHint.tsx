import { useIsFocused } from '@react-navigation/native'
import { useEffect, useEffectEvent, useState } from 'react'
import { Button } from '~/component'
import { Image, StyleSheet, useSafeAreaInsets, View, type ViewProps, type ViewStyle } from '~/platform/ui'
import type { ImageSource } from '~/static'
import { flattenStyle, type Style } from '~/ui/style'
import { Body, Title } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'

interface Props {
  title: string
  info: string
  /** Once true, the bubble appears and stays until "Got it", or until the screen is left. */
  isDue: boolean
  /** Called as it appears, to note that down: who leaves the screen has seen it. */
  onShow(): unknown
  pinSide?: 'left' | 'right'
  style?: Style
}

/** A bubble that points at something in the profile's header. It belongs in the screen's `toast`. */
export function HeaderHint({ info, isDue, onShow, pinSide, style, title }: Props) {
  const ui = useUi()
  const { top } = useSafeAreaInsets()
  const [phase, setPhase] = useState<'none' | 'shown' | 'leaving'>('none')
  const show = useEffectEvent(() => {
    setPhase('shown')
    onShow()
  })
  const isFocused = useIsFocused()
  useEffect(() => {
    if (!isFocused) setPhase('none')
    else if (isDue) show()
  }, [isDue, isFocused])
  useEffect(() => {
    if (phase !== 'leaving') return
    const timer = setTimeout(() => setPhase('none'), 200)
    return () => clearTimeout(timer)
  }, [phase])

  if (phase === 'none') return null
  return (
    <View style={[overlay, phase === 'leaving' ? styles.leave : styles.appear, { top: top + 20 }, style]}>
      <View style={{ height: 64, width: 64 }} />
      <View style={{ flex: 1, paddingTop: 46 }}>
        <PinBubbleView pinSide={pinSide} style={{ pointerEvents: 'auto' }}>
          <Title color="whiteWhite" size={20}>
            {title}
          </Title>
          <Body color="whiteWhite" lineHeight={21} size={15} style={{ marginTop: 8 }}>
            {info}
          </Body>
          <Button
            label="Got it"
            onPress={() => setPhase('leaving')}
            style={{
              alignSelf: 'flex-start',
              backgroundColor: ui.color.whiteWhite,
              borderRadius: 16,
              color: ui.std.color.kuviBlueLight,
              fontSize: 14,
              marginTop: 16,
              minWidth: 96,
            }}
          />
        </PinBubbleView>
      </View>
    </View>
  )
}

/** A round-cornered bubble with a pin at its upper edge. */
export function PinBubbleView({
  children,
  pinSide = 'left',
  style,
  ...props
}: Omit<ViewProps, 'style'> & Pick<Props, 'pinSide' | 'style'>) {
  const ui = useUi()
  const color = flattenStyle(style)?.backgroundColor ?? ui.color.kuviBlueLight
  return (
    <View {...props} style={[bubble, style, { backgroundColor: color }]}>
      <Image source={pin} style={{ [pinSide]: 6, position: 'absolute', tintColor: color as string, top: -8 }} />
      {children}
    </View>
  )
}

const pin: ImageSource = {
  name: 'pin',
  width: 56,
  height: 26,
  svg: '<path d="M0 26C14 22 20 8 25 2Q28-1 31 2C36 8 42 22 56 26Z" fill="currentColor"/>',
}
const bubble = { borderRadius: 14, padding: 16 } as const
// it lies over the header that the bubble asks to press; "box-none" means nothing in an inline style
const overlay = { flexDirection: 'row', left: 32, pointerEvents: 'none', position: 'absolute', right: 18 } as const
const fade = (millis: number, from: number, to: number) =>
  ({
    animationDuration: `${millis}ms`,
    animationFillMode: 'both',
    animationKeyframes: { from: { opacity: from }, to: { opacity: to } },
  }) as ViewStyle
const styles = StyleSheet.create({ appear: fade(400, 0, 1), leave: fade(200, 1, 0) })
