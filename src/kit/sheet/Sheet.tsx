/*
 * Lays a dialog panel over the screen: a touch area behind, a header on top, the children below
 * it. The header's properties come from two places, and one given directly wins over its namesake
 * in `navigationOptions` unless it is undefined. A swipe down looks for its handler in the same
 * two places and then turns to `onDismiss`.
 */
import type { ReactNode } from 'react'
import type { EditorNavigationOptions } from '~/component'
import { headerRouteNameTestID } from '~/component'
import { shadow } from '~/component/basic/shadow'
import { SafeAreaView, useSwipeDown, View } from '~/platform/ui'
import { flattenStyle, type Style } from '~/ui/style'
import { TouchableView } from '~/ui/touchable'
import { scr, useUi } from '~/ui/uiConfig'
import { SheetHeader, type SheetHeaderProps } from './SheetHeader'

export interface SheetProps extends Omit<SheetHeaderProps, 'style'> {
  children?: ReactNode
  headerStyle?: SheetHeaderProps['style']
  /** Where the properties of the header that are left out come from. */
  navigationOptions?: EditorNavigationOptions
  /** A tap beside the sheet. */
  onDismiss?: () => void
  style?: Style
}

/** A panel that covers the lower part of the screen, over whatever was there before. */
export function Sheet({
  children,
  headerStyle,
  navigation,
  navigationOptions: options = {},
  onDismiss,
  style,
  ...header
}: SheetProps) {
  const ui = useUi()
  // The background colour is all that is read from `style`; nothing else in it reaches the panel.
  const { backgroundColor = ui.color.warmNeutral } = flattenStyle(style) ?? {}
  // The title is also the dialog's `aria-label`, so an option that isn't a string counts as no
  // title.
  const title = header.title ?? (typeof options.title === 'string' ? options.title : undefined)
  // `??` passes over null as well as undefined. A null `headerBackOnPress` therefore removes the
  // header's button, while the swipe still falls back to the option or to `onDismiss`.
  const panelRef = useSwipeDown(header.headerBackOnPress ?? options.headerBackOnPress ?? onDismiss)
  // The touch area is drawn first and so lies beneath the panel. `box-none` lets a tap above the
  // panel fall through to it.
  return (
    <View style={fill}>
      <TouchableView
        // for fingers: everybody else has the header's button
        aria-hidden
        disabled={!onDismiss}
        focusable={false}
        onPress={onDismiss}
        style={ui.style.absoluteFill}
        testID={headerRouteNameTestID({ navigation }, 'headerShadow')}
      />
      <SafeAreaView pointerEvents="box-none" safeAreaInset={notBottom} style={fill}>
        <View
          aria-label={title}
          ref={panelRef}
          role="dialog"
          style={[panel, shadow(ui, 0.18, -2, 12), { backgroundColor }]}
        >
          <SheetHeader
            headerBackOnPress={options.headerBackOnPress}
            headerBackType={options.headerBackType}
            headerRightOnPress={options.headerRightOnPress}
            headerRightTitle={options.headerRightTitle}
            headerTitleStyle={options.headerTitleStyle as Style}
            {...given(header)}
            navigation={navigation}
            style={[corners, options.headerStyle as Style, headerStyle]}
            title={title}
          />
          {children}
        </View>
      </SafeAreaView>
    </View>
  )
}
// Must be set before `panel` below, which reads it while the module loads.
Sheet.marginTop = scr(105, 4)

/** Without the properties that are absent, which would hide those of the options. */
const given = <T extends object>(props: T) =>
  Object.fromEntries(Object.entries(props).filter(([, value]) => value !== undefined)) as Partial<T>

const fill = { flex: 1, minHeight: 0 } as const
/**
 * The header needs these as well as the panel, or its own background would fill the round corners.
 */
const corners = { borderTopLeftRadius: 14, borderTopRightRadius: 14 }
const panel = { ...fill, ...corners, marginTop: Sheet.marginTop } as const
const notBottom = { bottom: 'skip' } as const
