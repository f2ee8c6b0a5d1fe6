import { type ReactNode, type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react'
import { type LayoutChangeEvent, View, type ViewProps, type ViewStyle } from '~/platform/ui'
import { flattenStyle, omitStyle, type Style } from '~/ui/style'
import { wait } from '~/util/async'

export interface OffscreenRef {
  /** Draws the content for as long as `fn` runs, gives `fn` the view that holds it, and passes on its answer or failure. */
  withOffscreenContentRef<R>(fn: (content: { current: View | null }) => R | Promise<R>): Promise<R>
}
export interface OffscreenProps extends Omit<ViewProps, 'style' | 'children'> {
  /** `width` and `height` are those of the content. */
  style?: Style
  children?: ReactNode
  ref?: Ref<OffscreenRef>
}

/** Holds what is only ever seen as a picture, e.g. a card for sharing. */
export function Offscreen({ children, onLayout, ref, style, ...props }: OffscreenProps) {
  const content = useRef<View>(null)
  const [ready, setReady] = useState(false)
  const [running, setRunning] = useState(0)
  const rendered = useRef<(() => void)[]>([])
  useEffect(() => {
    for (const resolve of rendered.current.splice(0)) resolve()
  })
  useImperativeHandle(ref, () => {
    const change = (by: number) =>
      new Promise<void>((resolve) => {
        rendered.current.push(resolve)
        setRunning((count) => count + by)
      })
    return {
      async withOffscreenContentRef(fn) {
        await change(1)
        try {
          await wait(100)
          return await fn(content)
        } finally {
          await change(-1)
        }
      },
    }
  }, [])

  const handleLayout = (event: LayoutChangeEvent) => {
    const { height, width } = event.nativeEvent.layout
    if (height && width) setReady(true)
    onLayout?.(event)
  }
  const { height = 600, width = 360 } = flattenStyle(style) ?? {}
  return (
    <View {...props} aria-hidden onLayout={handleLayout} style={frame}>
      {ready && (
        <View collapsable={false} ref={content} style={{ height, left: '100%', position: 'absolute', top: 0, width }}>
          {running > 0 && <View style={[{ height, width }, omitStyle(style, 'height', 'width')]}>{children}</View>}
        </View>
      )}
    </View>
  )
}

// clipped, or the page could be scrolled to what lies beside it; a picture of the content shows all of it nonetheless
const frame = {
  height: 1,
  left: 0,
  overflow: 'hidden',
  pointerEvents: 'none',
  position: 'absolute',
  right: 0,
  top: 0,
} as ViewStyle
