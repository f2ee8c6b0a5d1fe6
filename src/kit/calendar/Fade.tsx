import { type ReactNode, useState } from 'react'
import { Box, type BoxStyle } from '~/platform/ui'

interface Props {
  shown: boolean
  /** False: switches at once, for a picture that is taken right away. */
  animated?: boolean
  style: BoxStyle
  children?: ReactNode
}

/** Fades in and out when `shown` changes. Takes no presses. */
export function Fade({ shown, animated = true, style, children }: Props) {
  const transition = animated ? 'opacity 300ms cubic-bezier(0.25, 1, 0.5, 1)' : undefined
  // most never show, and needn't be drawn
  const [hasShown, setHasShown] = useState(shown)
  if (shown && !hasShown) setHasShown(true)
  // or the whole calendar is painted again when a label has faded, in the middle of the next swipe
  const willChange = animated && hasShown && children ? 'opacity' : undefined
  return (
    <Box style={{ ...style, opacity: Number(shown), pointerEvents: 'none', transition, willChange }}>
      {hasShown && children}
    </Box>
  )
}
