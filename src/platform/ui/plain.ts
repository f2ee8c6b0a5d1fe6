/** What a `View` or a `Text` needs to be drawn as a bare element, looking as the toolkit would draw it. */
import { type CSSProperties, createContext } from 'react'
import { StyleSheet } from 'react-native'

/** True for what stands within a text. */
export const InText = createContext(false)

/**
 * Whether these ask for a look and nothing else. It goes by names, not values: the answer must stay the same for one place in a
 * screen, or what is drawn there would be made anew.
 */
export function isPlain(props: object): boolean {
  for (const name in props) if (name !== 'style' && name !== 'children' && name !== 'testID') return false
  return true
}

// the toolkit's types, made for phones, don't know it
const { resolve } = StyleSheet as unknown as { resolve(styles: unknown[]): [string, CSSProperties | null] }

export function toElementStyle(styles: unknown[]): { className: string; style: CSSProperties | undefined } {
  const [className, style] = resolve(styles)
  return { className, style: style ?? undefined }
}

const reset = {
  backgroundColor: 'transparent',
  border: '0 solid black',
  boxSizing: 'border-box',
  flexShrink: 0,
  margin: 0,
  minHeight: 0,
  minWidth: 0,
  padding: 0,
  position: 'relative',
}

/** A name that ends in "$raw" makes one class, over which every other style wins. */
export const resetStyles = StyleSheet.create<Record<'view$raw' | 'text$raw', object>>({
  view$raw: {
    ...reset,
    alignContent: 'flex-start',
    alignItems: 'stretch',
    display: 'flex',
    flexDirection: 'column',
    zIndex: 0,
  },
  text$raw: {
    ...reset,
    color: 'black',
    display: 'inline',
    font: '14px System',
    textAlign: 'start',
    whiteSpace: 'pre-wrap',
    wordWrap: 'break-word',
  },
})
