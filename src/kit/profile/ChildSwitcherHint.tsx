import { useEffect, useState } from 'react'
import { Button } from '~/component'
import { useLocalConfig } from '~/component/model'
import { Image, StyleSheet, useSafeAreaInsets, View, type ViewProps, type ViewStyle } from '~/platform/ui'
import type { ImageSource } from '~/static'
import { flattenStyle, type Style } from '~/ui/style'
import { Body, Title } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'

/** Set for whoever gets a second kind of profile; each is shown once. */
export type HintKey = 'showParentTrackingHint' | 'showBabyTrackingHint'

export interface ChildSwitcherHintProps {
  /** In the user's settings. */
  configKey?: HintKey
  /** The screen shows its data; the bubble would point at nothing before. */
  isReady: boolean
  title?: string
  info?: string
  style?: Style
}

/** A bubble that points at the name in the header: there is another profile behind it. */
export function ChildSwitcherHint({
  configKey = 'showParentTrackingHint',
  info = 'Tap your baby name to switch to your postpartum health tracker.',
  isReady,
  style,
  title = 'Postpartum Tracking',
}: ChildSwitcherHintProps) {
  const ui = useUi()
  const { top } = useSafeAreaInsets()
  const [phase, dismiss] = useHint(configKey, isReady)
  if (phase === 'none') return null
  return (
    <View style={[overlay, phase === 'leaving' ? styles.leave : styles.appear, { top: top + 20 }, style]}>
      <View style={{ height: 64, width: 64 }} />
      <View style={{ flex: 1, paddingTop: 46, pointerEvents: 'box-none' }}>
        <PinBubbleView>
          <Title color="whiteWhite" size={20}>
            {title}
          </Title>
          <Body color="whiteWhite" lineHeight={21} size={15} style={{ marginTop: 8 }}>
            {info}
          </Body>
          <Button
            label="Got it"
            onPress={dismiss}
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

type Phase = 'none' | 'shown' | 'leaving'

function useHint(configKey: HintKey, isReady: boolean): [Phase, () => void] {
  const { localConfig, onChange_localConfig: change } = useLocalConfig()
  const [phase, setPhase] = useState<Phase>('none')
  const isDue = isReady && Boolean(localConfig?.[configKey])
  useEffect(() => {
    if (!isDue) return
    setPhase('shown')
    // at once: who leaves the screen has seen it
    void change({ [configKey]: null })
  }, [isDue, configKey, change])
  useEffect(() => {
    if (phase !== 'leaving') return
    const timer = setTimeout(() => setPhase('none'), 200)
    return () => clearTimeout(timer)
  }, [phase])
  return [phase, () => setPhase('leaving')]
}

/** A round-cornered bubble with a pin at its upper left edge. */
export function PinBubbleView({ children, style, ...props }: Omit<ViewProps, 'style'> & { style?: Style }) {
  const ui = useUi()
  const color = flattenStyle(style)?.backgroundColor ?? ui.color.kuviBlueLight
  return (
    <View {...props} style={[bubble, style, { backgroundColor: color }]}>
      <Image source={pin} style={{ left: 6, position: 'absolute', tintColor: color as string, top: -8 }} />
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
const overlay = { flexDirection: 'row', left: 32, pointerEvents: 'box-none', position: 'absolute', right: 18 } as const
const fade = (millis: number, from: number, to: number) =>
  ({
    animationDuration: `${millis}ms`,
    animationFillMode: 'both',
    animationKeyframes: { from: { opacity: from }, to: { opacity: to } },
  }) as ViewStyle
const styles = StyleSheet.create({ appear: fade(400, 0, 1), leave: fade(200, 1, 0) })
