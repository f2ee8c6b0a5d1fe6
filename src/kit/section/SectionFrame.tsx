import { type ReactNode, type Ref, type RefObject, useId, useImperativeHandle, useRef, useState } from 'react'
import { shadow } from '~/component/basic/shadow'
import {
  AccessibilityInfo,
  Image,
  type ImageProps,
  StyleSheet,
  View,
  type ViewProps,
  type ViewStyle,
} from '~/platform/ui'
import { image } from '~/static'
import type { ColorKey } from '~/ui/palette'
import { partitionStyle, type Style } from '~/ui/style'
import { Heading } from '~/ui/text'
import { TouchableView, type TouchableViewProps } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'

export interface PulseRef {
  startAnimation(): unknown
}
export interface SectionFrameProps extends Omit<ViewProps, 'style'> {
  label: string
  colorKey?: ColorKey
  loading?: boolean
  /** The group's latest activity is a running timer. */
  timer?: boolean
  onPressAdd?: () => void
  /** The last part of the names under which the card's clicks are counted. */
  tagBase: string
  hideButton?: boolean
  disableHeaderIconAnimation?: boolean
  /** In place of the plus sign. */
  headerIcon?: ImageProps['source']
  animatedButtonRef?: Ref<PulseRef>
  style?: Style
  children?: ReactNode
}

/** A card with a coloured band, and on its end the button that adds an entry. */
export function SectionFrame({
  animatedButtonRef,
  children,
  colorKey,
  disableHeaderIconAnimation,
  headerIcon,
  hideButton,
  label,
  loading,
  onPressAdd,
  style,
  tagBase,
  timer,
  ...props
}: SectionFrameProps) {
  const ui = useUi()
  const { color } = ui
  const [outer, inner] = partitionStyle(style, 'outer')
  const band = (!loading && colorKey && color[colorKey]) || color.warmNeutral
  const border = ui.config.dark ? null : { borderColor: color.grayLight, borderWidth: 1 }
  const labelId = useId()
  const button = useRef<View>(null)
  const hasButton = !loading && !hideButton
  return (
    // what stands in a card doesn't say again what the card is about
    <View
      {...props}
      aria-labelledby={labelId}
      role="group"
      style={[styles.card, border, { backgroundColor: color.whiteSurface }, shadow(ui, 0.12), outer]}
    >
      <View style={[styles.content, inner]}>
        <View style={[styles.band, { backgroundColor: band }]}>
          {!loading && (
            <Heading
              accessibilityRole="header"
              color="kuviBlueDark"
              lineHeight={30}
              maxFontSizeMultiplier={1.25}
              nativeID={labelId}
              numberOfLines={1}
            >
              {label}
            </Heading>
          )}
        </View>
        <View style={styles.body}>{children}</View>
      </View>
      {hasButton && !disableHeaderIconAnimation && <AnimatedButtonHint button={button} ref={animatedButtonRef} />}
      {hasButton && (
        // every card has one: its title tells which
        <AddButton
          {...{ headerIcon, tagBase, timer }}
          aria-describedby={labelId}
          onPress={onPressAdd}
          ref={button}
          style={styles.onBand}
        />
      )}
    </View>
  )
}

interface AddButtonProps
  extends Omit<TouchableViewProps, 'children'>,
    Pick<SectionFrameProps, 'headerIcon' | 'tagBase' | 'timer'> {}

/** The round button that adds an entry. It floats where its `style` puts it. */
export function AddButton({ headerIcon, style, tagBase, timer, ...props }: AddButtonProps) {
  const { color, std } = useUi()
  return (
    <TouchableView
      {...props}
      accessibilityLabel={timer ? 'Timer' : 'Add'}
      style={[
        styles.button,
        { backgroundColor: timer ? color.barnRed : color.kuviBlueLight, touchColor: std.color.whiteSurface50 },
        style,
      ]}
      tagClick={`activity_section_add_${tagBase}`}
      testID="add"
    >
      {headerIcon && !timer ? (
        <Image source={headerIcon} style={{ height: 50, width: 50 }} />
      ) : (
        <Image
          source={image(timer ? 'symbol_timer' : 'symbol_add')}
          style={{ height: 28, tintColor: std.color.whiteSurface, width: 28 }}
        />
      )}
    </TouchableView>
  )
}

interface HintProps {
  /** What it leads to: keys and screen readers are taken there. */
  button: RefObject<View | null>
  ref?: Ref<PulseRef>
}

/** A ring of light that leads the eye to the button, once each time it is asked to. */
function AnimatedButtonHint({ button, ref }: HintProps) {
  const { color } = useUi()
  const [glow, setGlow] = useState({ count: 0, isStill: false })
  const startAnimation = async () => {
    button.current?.focus()
    const isStill = await AccessibilityInfo.isReduceMotionEnabled()
    setGlow(({ count }) => ({ count: count + 1, isStill }))
  }
  useImperativeHandle(ref, () => ({ startAnimation }))
  const light = {
    backgroundImage: `radial-gradient(closest-side, ${color.kuviBlueWhite} 30%, transparent)`,
  } as ViewStyle
  const motion = glow.count > 0 && [styles.glow, glow.isStill ? styles.still : styles.pulse]
  // the key begins the motion anew
  return <View key={glow.count} style={[styles.halo, light, motion]} />
}

const total = 666 + 333 + 666
const at = (millis: number, scale: number, animationTimingFunction = 'linear') => ({
  [`${(100 * millis) / total}%`]: { animationTimingFunction, transform: [{ scale }] },
})

const styles = StyleSheet.create({
  band: { justifyContent: 'center', minHeight: 48, paddingLeft: 16, paddingRight: 72 },
  // the browser looks for what lies under a scrolling finger at each move, and passes over a clipped view only if it is transformed
  body: { transform: [{ translateX: 0 }] },
  button: {
    alignItems: 'center',
    borderRadius: 24,
    height: 48,
    justifyContent: 'center',
    position: 'absolute',
    width: 48,
  },
  card: { borderRadius: 14 },
  content: { borderRadius: 13, overflow: 'hidden' },
  glow: { animationDuration: `${total}ms` } as ViewStyle,
  halo: {
    height: 96,
    pointerEvents: 'none',
    position: 'absolute',
    right: -8,
    top: 0,
    transform: [{ scale: 0.5 }],
    width: 96,
  } as ViewStyle,
  onBand: { right: 16, top: 24 },
  pulse: {
    animationKeyframes: {
      ...at(0, 0.5, 'cubic-bezier(0, 0.55, 0.45, 1)'),
      ...at(666, 1),
      ...at(999, 1),
      ...at(total, 0.5),
    },
  } as ViewStyle,
  // for who asks for less motion, it is there and gone again
  still: { animationKeyframes: { ...at(0, 1), ...at(total, 1) } } as ViewStyle,
})
