import type { AriaAttributes, AriaRole, CSSProperties, ReactNode } from 'react'
import { FONT } from './css'
import { scaledFont } from './fontScale'

export type BoxStyle = CSSProperties

interface Props extends AriaAttributes {
  role?: AriaRole
  style: BoxStyle
  children?: ReactNode
}

/**
 * A rectangle that its style alone places, in the page's own terms. For what is drawn by the hundred while a list moves:
 * a `View` costs several times as much.
 */
export const Box = (props: Props) => <div className="ui-box" {...props} />

interface TextProps {
  color: string
  size: number
  font: { fontFamily: string; fontWeight: string }
  maxFontSizeMultiplier?: number
  children?: string
}

/** A word in a `Box`, which is to a `Text` what that is to a `View`. */
export function BoxText({ children, color, font, maxFontSizeMultiplier, size }: TextProps) {
  const style = {
    color,
    fontFamily: font.fontFamily.replace('System', FONT),
    fontWeight: font.fontWeight,
    ...scaledFont(null, { maxFontSizeMultiplier }, size),
  }
  return <div style={style}>{children}</div>
}
