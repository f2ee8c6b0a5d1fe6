/** Short ways to write the sections of the built-in documents. */
import { type ImageSource, image } from '~/static'
import type { AnyStyle } from '~/ui/style'
import { fontFamily } from '~/ui/uiConfig'
import type { Action, Fields, Section } from '../document/types'

export const view = (style: AnyStyle, ...children: Section[]): Section => ({ type: 'view', props: { style, children } })

/**
 * A colour in `style` replaces the default one. `props` comes last, so a `style` in there would
 * replace the whole style instead of adding to it.
 */
export const text = (text: string, style: AnyStyle, props?: Fields): Section => ({
  type: 'text',
  props: { text, style: { color: '@kuviBlueWhite', ...style }, ...props },
})

/**
 * The line height is a whole number: a size of 32 gives 36.8, rounded to 37.
 */
export const heading = (words: string, fontSize: number, props?: Fields): Section =>
  text(
    words,
    { fontFamily: fontFamily.serif, fontSize, lineHeight: Math.round(fontSize * 1.15) },
    { accessibilityRole: 'header', ...props },
  )

/**
 * Children must come as arguments: the list made of them replaces any `children` in `props`.
 */
export const touchable = (actions: Action[], props: Fields & { style: AnyStyle }, ...children: Section[]): Section => ({
  type: 'touchable',
  props: { ...props, children },
  actions,
})

/** A picture of the app as documents have theirs: by an address. */
export const picture = (name: string, style: AnyStyle): Section => ({
  type: 'image',
  props: { source: { uri: toAddress(image(name)) }, style },
})

/**
 * Without the encoding, a '#' in the drawing, as colours have it, would end the address there and
 * cut the picture off.
 */
const toAddress = ({ height, svg, width }: ImageSource) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}">${svg}</svg>`)}`

/**
 * Must stay above `floatingBackButton`, which is built while the module loads and already needs
 * this and `toAddress`.
 */
export const centered = { alignItems: 'center', justifyContent: 'center' } as const

/**
 * `style` is spread last, so a caller can move or colour the button, and could change its size
 * too.
 */
export const backButton = (style: AnyStyle): Section =>
  touchable(
    [{ type: 'navigate', mode: 'back' }],
    { accessibilityLabel: 'Back', style: { ...centered, borderRadius: 22, height: 44, width: 44, ...style } },
    picture('symbol_back', { height: 26, tintColor: '@kuviBlueWhite', width: 26 }),
  )

/** Over a picture. */
export const floatingBackButton = backButton({
  backgroundColor: '@whiteSurface50',
  left: 8,
  position: 'absolute',
  top: 8,
})
