import type { ReactNode } from 'react'
import { usePhotoInfo } from '~/component/model'
import { toShownUri } from '~/native/photoFile'
import { type AccessibilityRole, Image, type ImageProps, View, type ViewProps } from '~/platform/ui'
import { flattenStyle, type Style } from '~/ui/style'
import { TouchableView, type TouchableViewProps } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import { frameShape } from './frameShape'

interface PhotoSource {
  photo?: { uri?: string; wh?: { width: number; height: number } | undefined } | null
  /** In whose photo store it lies. */
  familyKey?: string | null
}
interface Own {
  style?: Style
}
export interface PhotoImageProps extends PhotoSource, Own, Omit<ImageProps, 'source' | 'style'> {}
export interface PhotoProps extends PhotoSource, Own, Omit<ImageProps, 'source' | 'style'> {
  onPress?: TouchableViewProps['onPress']
  tagClick?: string
  frameless?: boolean
  imageStyle?: Style
  accessibilityRole?: AccessibilityRole
}
interface Fit {
  /** Until the photo's own is known. */
  defaultAspectRatio?: number
}

/** Nothing until the photo is there and readable. */
function useShownPhoto({ familyKey, photo }: PhotoSource) {
  const { photoInfo } = usePhotoInfo({ familyKey, photo })
  const { height, width } = photoInfo?.wh ?? photo?.wh ?? {}
  const uri = photo && photoInfo?.status === 'done' && toShownUri(photoInfo.uri)
  return {
    source: uri ? { uri } : null,
    aspectRatio: width && height ? frameShape(width, height) : undefined,
  }
}

/** A photo in its frame; a press opens it. */
export function Photo(props: PhotoProps) {
  return <Framed {...props} source={useShownPhoto(props).source} />
}
/** The photo alone. */
export function PhotoImage(props: PhotoImageProps) {
  return <Bare {...props} source={useShownPhoto(props).source} />
}

/** The same in the photo's own shape. */
Photo.Fit = function PhotoFit({ defaultAspectRatio, ...props }: PhotoProps & Fit) {
  const { source, aspectRatio = defaultAspectRatio } = useShownPhoto(props)
  return aspectRatio ? <Framed {...props} source={source} style={shaped(props.style, aspectRatio)} /> : null
}
PhotoImage.Fit = function PhotoImageFit({ defaultAspectRatio, ...props }: PhotoImageProps & Fit) {
  const { source, aspectRatio = defaultAspectRatio } = useShownPhoto(props)
  return aspectRatio ? <Bare {...props} source={source} style={shaped(props.style, aspectRatio)} /> : null
}

/** A greatest height also limits the width, or a tall photo would be cut. */
function shaped(style: Style, aspectRatio: number): Style {
  const { maxHeight } = flattenStyle(style) ?? {}
  return [style, { aspectRatio }, typeof maxHeight === 'number' && { maxWidth: '100%', width: maxHeight * aspectRatio }]
}

interface Source {
  source: { uri: string } | null
}

function Framed({
  accessibilityRole = 'imagebutton',
  familyKey: _,
  frameless,
  imageStyle,
  onPress,
  photo: __,
  source,
  style,
  tagClick,
  ...props
}: PhotoProps & Source) {
  const ui = useUi()
  if (!source) return null
  const Frame = frameless ? View : PhotoFrame
  return (
    <Frame style={[style as ViewProps['style'], { padding: 0 }]}>
      <TouchableView
        accessibilityLabel="Photo"
        accessibilityRole={accessibilityRole}
        disabled={!onPress}
        onPress={onPress}
        style={[area, { padding: frameless ? 0 : 8, touchColor: ui.std.color.whiteSurface50, touchForeground: true }]}
        tagClick={tagClick}
      >
        <Image
          {...props}
          source={source}
          style={[{ flex: 1, minHeight: 0, width: '100%' }, imageStyle as ImageProps['style']]}
        />
      </TouchableView>
    </Frame>
  )
}

function Bare({ familyKey: _, photo: __, source, style, ...props }: PhotoImageProps & Source) {
  return source && <Image {...props} source={source} style={style as ImageProps['style']} />
}

interface PhotoFrameProps extends Own {
  error?: boolean
  children?: ReactNode
}

/** A thin border with white around the picture, as on a print. */
export function PhotoFrame({ children, error, style }: PhotoFrameProps) {
  const { color } = useUi()
  const look = error
    ? { backgroundColor: color.redErrorBg, borderColor: color.redError }
    : { backgroundColor: color.whiteSurface, borderColor: color.grayLight }
  return <View style={[frame, look, style]}>{children}</View>
}

const frame = { alignItems: 'center', borderWidth: 1, justifyContent: 'center', padding: 8 } as const
const area = { height: '100%', width: '100%' } as const
