import type { ReactNode } from 'react'
import { Box, type BoxStyle } from '~/platform/ui'

interface Props {
  color: string
  /** For a record of two kinds at once, e.g. a diaper both wet and dirty: the left half, parted from the right by a slant. */
  halfColor?: string
  /** Places it within its parent. */
  style: BoxStyle
  children?: ReactNode
}

export function ComboPill({ color, halfColor, style, children }: Props) {
  const backgroundImage = halfColor && `linear-gradient(135deg, ${halfColor} 50%, ${color} 50%)`
  return <Box style={{ ...style, backgroundColor: color, backgroundImage }}>{children}</Box>
}
