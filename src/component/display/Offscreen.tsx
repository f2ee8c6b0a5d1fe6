import { type ReactNode, type Ref, useImperativeHandle, useRef, useState } from 'react'
import { View, type ViewProps, type ViewStyle } from '~/platform/ui'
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
export function Offscreen({ children, ref, style, ...props }: OffscreenProps) {
  const content = useRef<View>(null)
  const [running, setRunning] = useState(0)
  useImperativeHandle(
    ref,
    () => ({
      // waits for nothing that only a mounted view would do: removed meanwhile, it hands `fn` no view and still answers
      async withOffscreenContentRef(fn) {
        setRunning((count) => count + 1)
        try {
          await settle()
          return await fn(content)
        } finally {
          setRunning((count) => count - 1)
        }
      },
    }),
    [],
  )

  const { height = 600, width = 360 } = flattenStyle(style) ?? {}
  return (
    <View {...props} aria-hidden style={frame}>
      {running > 0 && (
        <View ref={content} style={{ height, left: '100%', position: 'absolute', top: 0, width }}>
          <View style={[{ height, width }, omitStyle(style, 'height', 'width')]}>{children}</View>
        </View>
      )}
    </View>
  )
}

/** Content that measures itself is drawn in several rounds. Each takes a frame, however long that is on a slow phone. */
async function settle() {
  for (let round = 0; round < 5; round++) {
    await new Promise(requestAnimationFrame)
    await wait(10)
  }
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
