import type { ReactNode } from 'react'
import { type ImageLayers, MultiImage } from '~/component'
import { getFontScale, Image, type ImageProps, View } from '~/platform/ui'
import type { ImageSource } from '~/static'
import { partitionStyle, type Style } from '~/ui/style'
import { Caption } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import { GroupError } from './GroupError'
import { type ByState, byState, type ToggleProps, toTouchable } from './ToggleProps'

interface CircleProps extends ToggleProps {
  imageContainerStyle?: Style
  valueImageContainerStyle?: ByState<Style>
  large?: boolean
  /** Its text entries are for the label. */
  style?: Style
}
export interface ToggleImageButtonProps extends CircleProps {
  imageSource?: ImageSource
  imageStyle?: Style
  outlineColor?: string
  valueImageStyle?: ByState<Style>
}
export interface ToggleMultiImageButtonProps extends CircleProps {
  imageProps?: ImageLayers
  /** Merged into the layers. */
  valueImageProps?: ByState<ImageLayers>
  iconStyle?: Style
}

/** A picture in a circle, which shows while it is on, with a label below. */
export function ToggleImageButton({
  imageSource,
  imageStyle,
  outlineColor,
  valueImageStyle,
  ...toggle
}: ToggleImageButtonProps) {
  return (
    <ToggleCircle {...toggle}>
      {imageSource && (
        <Image
          outlineColor={outlineColor}
          source={imageSource}
          style={[imageStyle, byState(valueImageStyle, toggle.value === true)] as ImageProps['style']}
        />
      )}
    </ToggleCircle>
  )
}

/** The same with an icon of several layers. */
export function ToggleMultiImageButton({
  iconStyle,
  imageProps,
  valueImageProps,
  ...toggle
}: ToggleMultiImageButtonProps) {
  const layers = MultiImage.flattenImageProps(imageProps, byState(valueImageProps, toggle.value === true))
  return (
    <ToggleCircle {...toggle}>
      <MultiImage imageProps={layers} style={[toggle.large ? largeIcon : icon, iconStyle]} />
    </ToggleCircle>
  )
}

function ToggleCircle({
  children,
  imageContainerStyle,
  large,
  style,
  valueImageContainerStyle,
  valueStyle,
  ...toggle
}: CircleProps & { children?: ReactNode }) {
  const ui = useUi()
  const on = toggle.value === true
  const size = large ? 70 : 54
  const [textStyle, outer] = partitionStyle([style, byState(valueStyle, on)], 'text')
  const look = on ? { backgroundColor: ui.color.whiteSurface, borderColor: ui.color.kuviBlueWhite } : off
  return (
    <TouchableView {...toTouchable(toggle)} style={[tile, outer]}>
      <View
        style={[
          circle,
          { borderRadius: size / 2, height: size, width: size },
          look,
          imageContainerStyle,
          byState(valueImageContainerStyle, on),
        ]}
      >
        {children}
      </View>
      <Caption center style={[{ marginHorizontal: labelMargin(), marginTop: 4 }, textStyle]}>
        {toggle.label}
      </Caption>
    </TouchableView>
  )
}

export interface ToggleImageGroupProps {
  /** Items with `imageProps` have layered icons. */
  data: readonly (ToggleImageButtonProps & ToggleMultiImageButtonProps)[]
  error?: ReactNode
  itemStyle?: Style
  /** For all items; each has its own size without it. */
  large?: boolean
  /** The group is a row of a form, on the ground of the other rows. */
  row?: boolean
  style?: Style
}

/** Rows of such circles. */
export function ToggleImageGroup({ data, error, itemStyle, large, row, style, ...props }: ToggleImageGroupProps) {
  const { color } = useUi()
  const most = isLargeText() ? Math.max(1, Math.floor(4.5 / getFontScale())) : 5
  // rows of like length: six are three and three, not five and a lonely one
  const rows = Math.ceil(data.length / most)
  const flexBasis = `${100 / Math.ceil(data.length / rows)}%` as const
  return (
    <View {...props} style={[tiles, row && { backgroundColor: color.whiteSurface, paddingVertical: 16 }, style]}>
      {data.map((item, index) => {
        const Toggle = item.imageProps ? ToggleMultiImageButton : ToggleImageButton
        return (
          <Toggle
            // biome-ignore lint/suspicious/noArrayIndexKey: an item is its position
            key={index}
            {...item}
            large={large ?? item.large}
            style={[{ flexBasis }, item.style, itemStyle]}
          />
        )
      })}
      <GroupError style={{ marginTop: 0, width: '100%' }}>{error}</GroupError>
    </View>
  )
}

const isLargeText = () => getFontScale() > 1.2
/**
 * A long word reaches a little into the room that its neighbours leave: else it would stand in a row of its own. In large text, all
 * are long, and a gap that is no wider than usual would read as the space between two words.
 */
const labelMargin = () => (isLargeText() ? 3 * getFontScale() : -12)

const off = { backgroundColor: 'transparent', borderColor: 'transparent' }
// as wide as its longest word: in large text, fewer stand in a row before their labels run together
const tile = { alignItems: 'center', minWidth: 'auto', touchColor: 'transparent' } as const
const circle = { alignItems: 'center', borderWidth: 1, justifyContent: 'center' } as const
const icon = { height: 40, width: 40 } as const
const largeIcon = { height: 52, width: 52 } as const
const tiles = {
  flexDirection: 'row',
  flexWrap: 'wrap',
  justifyContent: 'space-around',
  paddingVertical: 8,
  rowGap: 12,
} as const
