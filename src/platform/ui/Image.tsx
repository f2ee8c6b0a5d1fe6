import type { Ref, SyntheticEvent } from 'react'
import {
  type AccessibilityProps,
  Animated,
  type ImageResizeMode,
  type ImageStyle,
  type LayoutChangeEvent,
  type StyleProp,
  StyleSheet,
} from 'react-native'
import type { ImageSource } from '~/static'
import { createElement } from './element'
import { usePhotoAddress } from './usePhotoAddress'

export interface ImageProps extends AccessibilityProps {
  /** A picture of the app, or a photo by its address. */
  source: ImageSource | { uri: string | null | undefined } | null | undefined
  /** Its `tintColor` colours a picture of the app. */
  style?: StyleProp<ImageStyle>
  tintColor?: string
  /** For its lines, where the tint is too pale to be seen. */
  outlineColor?: string
  resizeMode?: ImageResizeMode
  testID?: string
  onLoad?: (event: { nativeEvent: { source: { uri: string; width: number; height: number } } }) => void
  onError?: (event: { nativeEvent: { error: string } }) => void
  onLayout?: (event: LayoutChangeEvent) => void
  ref?: Ref<HTMLElement>
}

/** Pictures of the app are drawn as vectors in the page itself, one element each: cheap enough for hundreds of rows. */
export function Image({
  source,
  style,
  tintColor,
  outlineColor,
  resizeMode,
  onLoad,
  onError,
  onLayout,
  ...props
}: ImageProps) {
  const { tintColor: styleTint, resizeMode: styleMode, ...flat } = StyleSheet.flatten(style) ?? {}
  const mode = resizeMode ?? styleMode ?? 'cover'
  const hidden = props.accessibilityLabel ? undefined : true
  if (source && 'svg' in source)
    return createElement('svg', {
      ...props,
      'aria-hidden': hidden,
      viewBox: `0 0 ${source.width} ${source.height}`,
      preserveAspectRatio:
        mode === 'stretch'
          ? 'none'
          : mode === 'cover' && flat.overflow === 'hidden'
            ? 'xMidYMid slice'
            : 'xMidYMid meet',
      dangerouslySetInnerHTML: { __html: source.svg },
      style: [
        { width: source.width, height: source.height },
        base,
        flat,
        { color: tintColor ?? styleTint, '--outline': outlineColor },
      ],
    })
  return <Photo {...{ ...props, onError, onLoad }} style={[base, { objectFit: fits[mode] }, flat]} uri={source?.uri} />
}

type PhotoProps = Omit<ImageProps, 'source' | 'style'> & { style: object[]; uri: string | null | undefined }

function Photo({ onError, onLoad, uri, ...props }: PhotoProps) {
  return createElement('img', {
    ...props,
    alt: props.accessibilityLabel ?? '',
    src: usePhotoAddress(uri),
    draggable: false,
    onLoad: ({ currentTarget: { src, naturalWidth, naturalHeight } }: SyntheticEvent<HTMLImageElement>) =>
      onLoad?.({ nativeEvent: { source: { uri: src, width: naturalWidth, height: naturalHeight } } }),
    onError: () => onError?.({ nativeEvent: { error: 'The image could not be loaded' } }),
  })
}

const base = { flexShrink: 0, boxSizing: 'border-box', position: 'relative', userSelect: 'none' }
const fits = { cover: 'cover', contain: 'contain', stretch: 'fill', center: 'scale-down', repeat: 'cover' }

export const AnimatedImage = Animated.createAnimatedComponent(Image)

export interface ImageStackProps extends AccessibilityProps {
  /** Bottom layer first. */
  layers: readonly { source: ImageSource; tintColor?: string }[]
  style?: StyleProp<ImageStyle>
  testID?: string
}

/** Several pictures of one size on top of each other, each in its own colour, drawn as one. */
export function ImageStack({ layers, style, ...props }: ImageStackProps) {
  const first = layers[0]?.source
  // the colours stay out of the markup: they may come from a content page, and a change of one has nothing parsed again
  const tints = Object.fromEntries(layers.map(({ tintColor }, index) => [`--layer${index}`, tintColor]))
  const markup = layers.map(({ source }, index) => `<g style="color:var(--layer${index})">${source.svg}</g>`)
  return createElement('svg', {
    ...props,
    'aria-hidden': props.accessibilityLabel ? undefined : true,
    viewBox: `0 0 ${first?.width ?? 24} ${first?.height ?? 24}`,
    dangerouslySetInnerHTML: { __html: markup.join('') },
    style: [{ width: first?.width, height: first?.height }, base, style, tints],
  })
}
