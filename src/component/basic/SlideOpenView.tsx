import { useEffect, useRef } from 'react'
import { View, type ViewProps } from '~/platform/ui'
import { type Style, setDisplay } from '~/ui/style'
import { useWasShown } from './useWasShown'

export interface SlideOpenViewProps extends Omit<ViewProps, 'style'> {
  collapsed?: boolean | null
  /** Called once each time it opens, not when it is first shown open. */
  onAfterExpanded?: () => void
  style?: Style
}

/** Shown only while open; what stands in it is drawn when it first opens, and keeps its state while it is hidden. */
export function SlideOpenView({ children, collapsed, onAfterExpanded, style, ...props }: SlideOpenViewProps) {
  const open = !collapsed
  const isDrawn = useWasShown(open)
  const report = useRef(onAfterExpanded)
  report.current = onAfterExpanded
  const wasOpen = useRef(open)
  useEffect(() => {
    if (open && !wasOpen.current) report.current?.()
    wasOpen.current = open
  }, [open])
  return (
    <View {...props} style={[style, !open && setDisplay(false)]}>
      {isDrawn && children}
    </View>
  )
}
