import { Image, type ImageStyle, View } from '~/platform/ui'
import { type ImageSource, image } from '~/static'
import { flattenStyle, omitStyle, type Style } from '~/ui/style'

export interface BackImageProps {
  tintColor?: string
  title?: string | null
  style?: Style
}

/** The arrow of iOS. */
export const BackSymbol = (props: BackImageProps) => (
  <IosBackImage {...props} size={[10, 24, 34]} source={image('symbol_back')} />
)

/** Closes a view that fills the screen. */
export const HeaderBackImageIOS = ({ title, ...props }: BackImageProps) => (
  <IosBackImage {...props} size={[24, 24, 24]} source={closeImage} title={title === 'Back' ? null : title} />
)

/** @public */
export const HeaderBackImageAndroid = ({ tintColor, style }: BackImageProps) => (
  <Image
    source={closeImage}
    style={[{ height: 24, width: 24 }, flattenStyle(style) as ImageStyle, tintColor ? { tintColor } : null]}
  />
)

interface IosProps extends BackImageProps {
  source: ImageSource
  /** Width and height of the box, and of the picture that lies centred on it: narrow drawings have empty sides. */
  size: readonly [width: number, height: number, picture: number]
}

function IosBackImage({ size: [width, height, picture], source, style, tintColor, title }: IosProps) {
  const tint = tintColor ?? flattenStyle(style)?.tintColor
  return (
    <View style={[row, title ? { paddingRight: 6 } : { minWidth: 44 }]}>
      <View style={[{ alignItems: 'center', height, justifyContent: 'center', width }, omitStyle(style, 'image')]}>
        <Image source={source} style={{ height: picture, tintColor: tint, width: picture }} />
      </View>
    </View>
  )
}

const closeImage = image('symbol_close')
const row = { alignItems: 'center', flexDirection: 'row', height: '100%', paddingLeft: 14, paddingVertical: 8 } as const
