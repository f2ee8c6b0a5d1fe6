/** Text follows the size that the person has set on the phone or in the browser. */
import { type StyleProp, StyleSheet, type TextProps, type TextStyle } from 'react-native'

/** The root font size where nobody has changed anything. */
const USUAL_PX = 16
const POINT = `${1 / USUAL_PX}rem`
/** What the toolkit gives a text that names no size. */
export const DEFAULT_FONT_SIZE = 14

let known: number | undefined

/** How much larger than usual text is, for the boxes that must grow with it. */
export function getFontScale(): number {
  if (known !== undefined) return known
  known = Number.parseFloat(globalThis.getComputedStyle?.(document.documentElement).fontSize) / USUAL_PX || 1
  // once a frame: asked by every row, the browser would style the page anew for each
  globalThis.requestAnimationFrame?.(() => {
    known = undefined
  })
  return known
}

type Limits = Pick<TextProps, 'allowFontScaling' | 'maxFontSizeMultiplier'>

// left to the browser: a changed setting shows at once, and a text within a text inherits the limit
const points = (size: number) => `calc(${size} * var(--ui-point, ${POINT}))`

/** Last in a text's style: its size and line height in points that grow, up to the limit. */
export function scaledFont(style: StyleProp<TextStyle>, limits: Limits, defaultSize?: number): object {
  const { fontSize = defaultSize, lineHeight } = StyleSheet.flatten(style) ?? {}
  const scaled: Record<string, string> = {}
  if (limits.allowFontScaling === false) scaled['--ui-point'] = '1px'
  else if (limits.maxFontSizeMultiplier) scaled['--ui-point'] = `min(${POINT}, ${limits.maxFontSizeMultiplier}px)`
  if (typeof fontSize === 'number') scaled.fontSize = points(fontSize)
  if (typeof lineHeight === 'number') scaled.lineHeight = points(lineHeight)
  return scaled
}
