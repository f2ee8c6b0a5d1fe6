/*
 * Draws push buttons that hold a text or a picture. Both variants pass the caller's style through
 * `buttonStyles`, which settles colours, border and font, and hands back what it didn't use as
 * `rest`. That remainder is applied last, so a caller's `minHeight` or padding beats the button's
 * own.
 */
import type { ReactNode } from 'react'
import { Image, type ImageProps } from '~/platform/ui'
import { flattenStyle, omitStyle, type Style } from '~/ui/style'
import { Body } from '~/ui/text'
import { TouchableView, type TouchableViewProps } from '~/ui/touchable'
import { plat, type Ui, useUi } from '~/ui/uiConfig'

interface BaseProps extends Omit<TouchableViewProps, 'children'> {
  /** Without a filled ground. */
  secondary?: boolean
  /**
   * Takes the place of the label or the picture when given.
   */
  children?: ReactNode
}
export interface ButtonProps extends BaseProps {
  label?: ReactNode
}
export interface ButtonImageProps extends BaseProps {
  imageProps?: ImageProps
}

/** The app's push button: a pill with a text. */
export function Button({ label, children = label, secondary, style, ...props }: ButtonProps) {
  const ui = useUi()
  // The text's share is taken out here; `look` goes to the touchable. With the default radius of
  // 30, the button is at least 60 high and wide.
  const { color, fontSize, fontWeight, rest, ...look } = buttonStyles(ui, secondary, style)
  const { borderRadius } = look
  return (
    <TouchableView
      {...props}
      style={[
        pill,
        look,
        { minHeight: 2 * borderRadius, minWidth: 2 * borderRadius, paddingHorizontal: borderRadius },
        rest,
      ]}
    >
      <Body
        center
        size={fontSize}
        style={[{ color, opacity: props.disabled ? 0.667 : 1 }, fontWeight ? { fontWeight } : null]}
        weight="medium"
      >
        {children}
      </Body>
    </TouchableView>
  )
}

/** The same with a picture in place of the text. */
export function ButtonImage({ imageProps, children, secondary, style, ...props }: ButtonImageProps) {
  const ui = useUi()
  // Font values have no use here and are dropped, so that they don't end up in the touchable's
  // style.
  const { color, fontSize: _, fontWeight: __, rest, ...look } = buttonStyles(ui, secondary, style)
  const size = 2 * look.borderRadius
  return (
    <TouchableView {...props} style={[pill, look, { minHeight: size, minWidth: size }, rest]}>
      {children ??
        (imageProps && (
          <Image
            {...imageProps}
            style={[imageProps.style, { tintColor: color, opacity: props.disabled ? 0.667 : 1 }]}
          />
        ))}
    </TouchableView>
  )
}
Button.Image = ButtonImage

const pill = { alignItems: 'center', justifyContent: 'center', touchForeground: true } as const

/** What the caller's style leaves open, filled in; `rest` is what else it holds. */
export function buttonStyles(ui: Ui, secondary: boolean | undefined, style: Style) {
  const given = flattenStyle(style) ?? {}
  const light = ui.std.color
  // Settled before the result is built, because the border colour and `touchBorderless` depend on
  // it. A filled button's border takes this colour, a secondary one's that of its text.
  const backgroundColor = given.backgroundColor ?? (secondary ? 'transparent' : ui.color.kuviBlueSurface2)
  const color = given.color ?? (secondary ? ui.color.kuviBlueWhite : light.whiteSurface)
  const borderWidth = given.borderWidth ?? 0
  // The radius must be a number, since both buttons double it for their smallest size; a
  // percentage falls back to 30.
  return {
    backgroundColor,
    borderColor: given.borderColor ?? (secondary ? color : backgroundColor),
    borderRadius: typeof given.borderRadius === 'number' ? given.borderRadius : 30,
    borderWidth,
    color,
    fontSize: given.fontSize ?? 16,
    fontWeight: given.fontWeight,
    touchBorderless: given.touchBorderless ?? plat(borderWidth === 0 && backgroundColor === 'transparent', false),
    touchColor: given.touchColor ?? (secondary ? undefined : light.whiteSurface50),
    rest: omitStyle(given, ...own),
  }
}

/**
 * Has to match the keys that `buttonStyles` settles. One missing here would stay in `rest` too and
 * be applied again on the touchable, after `look`.
 */
const own = [
  'backgroundColor',
  'borderColor',
  'borderRadius',
  'borderWidth',
  'color',
  'fontSize',
  'fontWeight',
  'touchBorderless',
  'touchColor',
] as const
