/*
 * Lays out a raised card: a 30-high header strip with the label and up to two actions, and below
 * it a padded body for the children. The caller's style is split between the two levels, with
 * padding, text and inner layout going to the body and the rest to the card. The header takes its
 * left inset from the body's padding.
 */
import { Image, View, type ViewProps } from '~/platform/ui'
import { image } from '~/static'
import { partitionStyle, type Style } from '~/ui/style'
import { Caption } from '~/ui/text'
import { TouchableView, type TouchableViewProps } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import { shadow } from '../basic/shadow'

export interface OverlayFrameProps extends Omit<ViewProps, 'style'> {
  label?: string
  /** Text of the action beside the label. */
  labelDetail?: string
  /**
   * The detail action and the divider before it are drawn only when this is set; `labelDetail`
   * alone shows nothing, and an empty one falls back to "View Details".
   */
  onPressDetail?: TouchableViewProps['onPress']
  tagClickDetail?: string
  onPressClose?: TouchableViewProps['onPress']
  tagClickClose?: string
  /** Its inner entries are the body's. */
  style?: Style
}

/** A floating card with a header line. */
export function OverlayFrame({
  children,
  label,
  labelDetail,
  onPressClose,
  onPressDetail,
  style,
  tagClickClose,
  tagClickDetail,
  ...props
}: OverlayFrameProps) {
  const ui = useUi()
  const { color } = ui
  const [inner, outer] = partitionStyle(style, 'layoutInner', 'padding', 'text')
  // The most specific padding wins: with `paddingHorizontal: 20` and no `paddingLeft`, the header
  // label is inset by 20 like the body. An explicit 0 is kept, since `??` skips only null and
  // undefined.
  const inset = inner.paddingLeft ?? inner.paddingHorizontal ?? inner.padding ?? 16
  return (
    <View {...props} style={[{ backgroundColor: color.whiteSurface, borderRadius: 6 }, shadow(ui, 0.17), outer]}>
      <View style={[header, { backgroundColor: color.creamDark, paddingLeft: inset }]}>
        <Caption numberOfLines={1} style={{ flexShrink: 1 }}>
          {label}
        </Caption>
        {onPressDetail && (
          <>
            <View style={{ backgroundColor: color.grayMedium, height: 12, marginHorizontal: 8, width: 1 }} />
            <TouchableView hitSlop={slop} onPress={onPressDetail} style={action} tagClick={tagClickDetail}>
              <Caption weight="medium">{labelDetail || 'View Details'}</Caption>
            </TouchableView>
          </>
        )}
        <View style={{ flex: 1 }} />
        {onPressClose && (
          <TouchableView
            accessibilityLabel="Close"
            hitSlop={slop}
            onPress={onPressClose}
            style={[action, { width: 38 }]}
            tagClick={tagClickClose}
          >
            <Image source={closeImage} style={{ height: 18, tintColor: color.kuviBlueWhite, width: 18 }} />
          </TouchableView>
        )}
      </View>
      <View style={[{ flexGrow: 1, flexShrink: 0, paddingHorizontal: 16, paddingVertical: 12 }, inner]}>
        {children}
      </View>
    </View>
  )
}

const closeImage = image('symbol_close')
/**
 * Extends the 30-high actions by 7 above and below, for a touch height of 44.
 */
const slop = { bottom: 7, top: 7 }
const action = { alignItems: 'center', height: 30, justifyContent: 'center', touchBorderlessIos: true } as const
/**
 * The upper corners repeat the card's radius of 6, because the card itself sets no clipping and
 * the header's background would otherwise show square corners.
 */
const header = {
  alignItems: 'center',
  borderTopLeftRadius: 6,
  borderTopRightRadius: 6,
  flexDirection: 'row',
  height: 30,
} as const
