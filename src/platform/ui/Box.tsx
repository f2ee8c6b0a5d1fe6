import type { CSSProperties, ReactNode } from 'react'

export type BoxStyle = CSSProperties

/**
 * A rectangle that its style alone places, in the page's own terms. For what is drawn by the hundred while a list moves:
 * a `View` costs several times as much.
 */
export const Box = ({ children, style }: { children?: ReactNode; style: BoxStyle }) => (
  <div className="ui-box" style={style}>
    {children}
  </div>
)
