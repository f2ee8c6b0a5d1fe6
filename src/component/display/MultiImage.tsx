import type { ComponentType } from 'react'
import {
  Animated,
  type ImageProps,
  ImageStack,
  Image as PlatformImage,
  StyleSheet,
  View,
  type ViewProps,
} from '~/platform/ui'
import type { ImageSource } from '~/static'
import type { Style } from '~/ui/style'

export type ImageLayer = ImageProps
/** Bottom layer first; a single one counts as a list of one. */
export type ImageLayers = readonly ImageLayer[] | ImageLayer | null | undefined

export interface MultiImageProps extends Omit<ViewProps, 'style' | 'children'> {
  imageProps?: ImageLayers
  /** What it shows, where no text beside it says so. */
  accessibilityLabel?: string
  /** Of the container. */
  style?: Style
}

function withMultiImage(Container: ComponentType<ViewProps>) {
  function MultiImage({ accessibilityLabel, imageProps, style, ...props }: MultiImageProps) {
    return (
      <Container {...props} style={[center, style]}>
        <Layers label={accessibilityLabel} layers={toLayers(imageProps)} />
      </Container>
    )
  }
  return Object.assign(MultiImage, { flattenImageProps })
}

/** An icon of layers, each in a colour of its own. */
export const MultiImage = withMultiImage(View)
export const MultiImageAnimated = withMultiImage(Animated.View as ComponentType<ViewProps>)

function Layers({ label, layers }: { label?: string; layers: readonly ImageLayer[] }) {
  const name = label ? ({ accessibilityLabel: label, accessibilityRole: 'image' } as const) : undefined
  const drawings = layers.map(toDrawing)
  // one element in place of one a layer: lists show hundreds of icons
  if (drawings.every((drawing) => drawing !== null)) return <ImageStack {...name} layers={drawings} style={fill} />
  return layers.map((layer, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a layer is its position
    <PlatformImage key={index} {...layer} {...(index === 0 && name)} style={[fill, layer.style]} />
  ))
}

/** A layer that is a picture of the app with nothing but a colour. */
function toDrawing({
  source,
  style,
  tintColor,
  ...others
}: ImageLayer): { source: ImageSource; tintColor: string | undefined } | null {
  const { tintColor: styleTint, ...rest } = StyleSheet.flatten(style) ?? {}
  if (
    !source ||
    !('svg' in source) ||
    Object.keys(others).length > 0 ||
    Object.values(rest).some((value) => value !== undefined)
  )
    return null
  return { source, tintColor: tintColor ?? (styleTint as string | undefined) }
}

const toLayers = (layers: ImageLayers): readonly ImageLayer[] =>
  Array.isArray(layers) ? layers : layers && typeof layers === 'object' ? [layers as ImageLayer] : []

/** Merges layer lists position by position; where both have a style, the later one's comes second. */
export function flattenImageProps(first: ImageLayers, second: ImageLayers, ...more: ImageLayers[]): ImageLayer[] {
  const [below, above] = [toLayers(first), toLayers(second)]
  const merged = Array.from({ length: Math.max(below.length, above.length) }, (_, index): ImageLayer => {
    const [a, b] = [below[index], above[index]]
    const style = a?.style && b?.style ? [a.style, b.style] : (a?.style ?? b?.style)
    return { ...a, ...b, style } as ImageLayer
  })
  const [next, ...rest] = more
  return more.length ? flattenImageProps(merged, next, ...rest) : merged
}

const center = { alignItems: 'center', justifyContent: 'center' } as const
const fill = { bottom: 0, height: '100%', left: 0, position: 'absolute', right: 0, top: 0, width: '100%' } as const
