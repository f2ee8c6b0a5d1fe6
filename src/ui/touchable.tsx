import type { Ref } from 'react'
import { wrapTagClick } from '~/client/tag'
import { AnimatedTouchable, type GestureResponderEvent, Touchable, type TouchableProps, type View } from '~/platform/ui'
import { partitionStyle, type Style } from './style'
import { plat } from './uiConfig'

export interface TouchableViewProps extends Omit<TouchableProps, 'style' | 'ref'> {
  /** Also holds the settings of the press feedback: `touchColor`, `touchBorderless`, `touchBorderlessIos`, `touchForeground`. */
  style?: Style
  /** The name under which a press is counted. */
  tagClick?: string | null
  ref?: Ref<View>
}

function toTouchable({ style, tagClick, onPress, ...props }: TouchableViewProps): TouchableProps {
  const [{ touchBorderless, touchBorderlessIos, touchColor, touchForeground }, viewStyle] = partitionStyle(
    style,
    'touch',
  )
  return {
    ...props,
    onPress: onPress ? (event: GestureResponderEvent) => wrapTagClick(tagClick, onPress)(event) : undefined,
    touchBorderless: plat(touchBorderlessIos, undefined) ?? touchBorderless,
    touchColor,
    touchForeground,
    style: viewStyle,
  }
}

/** What every button, row and tile stands on. */
export function TouchableView(props: TouchableViewProps) {
  return <Touchable {...toTouchable(props)} />
}

/** The same for styles that hold animated values. */
export function TouchableAnimated(props: TouchableViewProps) {
  return <AnimatedTouchable {...toTouchable(props)} />
}
