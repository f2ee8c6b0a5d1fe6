import { useState } from 'react'
import { type LayoutChangeEvent, View, type ViewProps, type ViewStyle } from '~/platform/ui'
import { flattenStyle, omitStyle, partitionStyle, type Style } from '~/ui/style'
import type { Size } from '~/util/size'

export interface FillAspectRatioProps extends Omit<ViewProps, 'style'> {
  onLayoutOuter?: (event: LayoutChangeEvent) => void
  /** `aspectRatio` is the box's; `backgroundColor` fills the bars around it. */
  style?: Style
}

/** A box of a given shape, as large as fits, in the middle of its frame. */
export function FillAspectRatio({ onLayoutOuter, style, ...props }: FillAspectRatioProps) {
  const [frame, setFrame] = useState<Size | null>(null)
  const { aspectRatio, backgroundColor } = flattenStyle(style) ?? {}
  const [outer, inner] = partitionStyle(
    omitStyle(style, 'aspectRatio', 'backgroundColor'),
    'border',
    'layoutOuter',
    'margin',
    'size',
  )
  const handleLayout = (event: LayoutChangeEvent) => {
    const { height, width } = event.nativeEvent.layout
    setFrame((last) => (last?.height === height && last.width === width ? last : { height, width }))
    onLayoutOuter?.(event)
  }
  const box = frame ? fitBox(frame, Number(aspectRatio) || 1) : ({ display: 'none' } as const)
  // a shadow lies around the box only; a ground would also show through it
  const bars = frame && backgroundColor && `0 0 0 ${Math.max(frame.height, frame.width)}px ${String(backgroundColor)}`
  return (
    <View
      onLayout={handleLayout}
      style={[{ alignItems: 'center', justifyContent: 'center', overflow: 'hidden' }, outer]}
    >
      <View {...props} style={[inner, box, { boxShadow: bars || undefined, overflow: 'hidden' } as ViewStyle]} />
    </View>
  )
}

/** The largest size of that shape (width by height) within the frame. */
export const fitBox = ({ height, width }: Size, ratio: number): Size =>
  width / height > ratio ? { height, width: height * ratio } : { height: width / ratio, width }
