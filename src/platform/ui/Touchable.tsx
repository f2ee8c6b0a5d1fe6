import { type Ref, useRef } from 'react'
import {
  Animated,
  type Insets,
  Pressable,
  type PressableProps,
  type StyleProp,
  type View,
  type ViewStyle,
} from 'react-native'
import { keepFocus } from './keepFocus'
import { rememberPress } from './openers'

export interface TouchableProps extends Omit<PressableProps, 'style' | 'hitSlop'> {
  style?: StyleProp<ViewStyle>
  /** Colour that lies under the content while it is pressed; without it the content fades. */
  touchColor?: string
  /** A round spot that reaches beyond the edges, for icons. */
  touchBorderless?: boolean
  /** The colour lies above the content, for pictures that would hide it. */
  touchForeground?: boolean
  hitSlop?: number | Insets | null
  ref?: Ref<View>
}

/** Everything that can be pressed. A press leaves the focus in the text field in edit; Enter, Space and screen readers press it too. */
export function Touchable({
  touchColor,
  touchBorderless,
  touchForeground,
  hitSlop,
  style,
  onPressIn,
  onPressOut,
  ...props
}: TouchableProps) {
  const pressed = useRef<HTMLElement>(null)
  const active = !props.disabled && Boolean(props.onPress ?? props.onLongPress ?? onPressIn)
  // also what a press does nothing to, if it is `focusable`, as the chosen one of several
  const isStop = !props.disabled && (props.focusable ?? active)
  const web = {
    onMouseDown: keepFocus,
    tabIndex: isStop ? 0 : -1,
    dataSet: {
      touch: !active
        ? isStop
          ? ''
          : undefined
        : touchColor === undefined
          ? 'fade'
          : touchBorderless
            ? 'spot'
            : 'fill',
      touchover: touchForeground ? '' : undefined,
      touchslop: hitSlop ? '' : undefined,
    },
  }
  const variables =
    touchColor !== undefined || hitSlop
      ? ({ '--ui-touch': touchColor, '--ui-slop': hitSlop ? toInset(hitSlop) : undefined } as ViewStyle)
      : null
  return (
    <Pressable
      // a name without a role is read out by some screen readers only
      accessibilityRole={active || props.accessibilityLabel ? 'button' : undefined}
      {...props}
      {...web}
      style={variables ? [variables, style] : style}
      // the look follows an attribute: a press in a long list draws nothing again
      onPressIn={(event) => {
        pressed.current = event.currentTarget as unknown as HTMLElement
        pressed.current.toggleAttribute?.('data-pressed', true)
        rememberPress(pressed.current)
        onPressIn?.(event)
      }}
      onPressOut={(event) => {
        pressed.current?.toggleAttribute?.('data-pressed', false)
        onPressOut?.(event)
      }}
    />
  )
}

export const AnimatedTouchable = Animated.createAnimatedComponent(Touchable)

function toInset(slop: number | Insets): string {
  const {
    top = 0,
    right = 0,
    bottom = 0,
    left = 0,
  } = typeof slop === 'number' ? { top: slop, right: slop, bottom: slop, left: slop } : slop
  return [top, right, bottom, left].map((each) => `${-each}px`).join(' ')
}
