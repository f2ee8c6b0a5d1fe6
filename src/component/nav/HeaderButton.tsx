import { Image, type ImageStyle, Text } from '~/platform/ui'
import type { ImageSource } from '~/static'
import { flattenStyle, partitionStyle, type Style } from '~/ui/style'
import { TouchableView, type TouchableViewProps } from '~/ui/touchable'
import type { HeaderButtonTint } from './wrapNavigationOptions'

export interface HeaderButtonProps extends Omit<TouchableViewProps, 'style' | 'children' | 'onPress'> {
  label?: string
  imageSource?: ImageSource | null
  /** Without it the button shows as disabled. */
  onPress?: TouchableViewProps['onPress'] | null
  allowFontScaling?: boolean
  /** `color` and `disabledColor` tint the text or the picture. */
  style?: Style | HeaderButtonTint | readonly (Style | HeaderButtonTint)[]
}

/** An action at the right end of the header, e.g. "Save". */
export function HeaderButton({
  label,
  imageSource,
  onPress,
  allowFontScaling = false,
  style,
  ...props
}: HeaderButtonProps) {
  const { color, disabledColor, ...rest } = (flattenStyle(style) ?? {}) as HeaderButtonTint & object
  const [touch, content] = partitionStyle(rest, 'touch')
  const tint = onPress ? color : (disabledColor ?? color)
  return (
    <TouchableView accessibilityLabel={label} {...props} disabled={!onPress} onPress={onPress} style={[box, touch]}>
      {imageSource ? (
        <Image source={imageSource} style={[{ height: 24, width: 24 }, content as ImageStyle, { tintColor: tint }]} />
      ) : (
        <Text
          allowFontScaling={allowFontScaling}
          maxFontSizeMultiplier={1.25}
          numberOfLines={1}
          style={[text, { color: tint }, content]}
        >
          {label}
        </Text>
      )}
    </TouchableView>
  )
}

const box = {
  alignItems: 'center',
  height: '100%',
  justifyContent: 'center',
  minWidth: 44,
  touchBorderless: true,
} as const
const text = { fontSize: 17, fontWeight: '500', marginHorizontal: 16 } as const
