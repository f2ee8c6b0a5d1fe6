/*
 * Draws the avatar inside a round touchable, with a half-dark layer and a photo symbol over it.
 * The caller's props come after the default accessibility label and can replace it; the caller's
 * style is merged last.
 */
import { AvatarImage, type AvatarImageProps } from '~/kit/profile'
import { Image, View } from '~/platform/ui'
import { image } from '~/static'
import { TouchableView, type TouchableViewProps } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'

type Props = Omit<TouchableViewProps, 'children'> & Pick<AvatarImageProps, 'childAvatar' | 'childTypeKey'>

/** A profile's picture, as the button that changes it. */
export function AvatarEditButton({ childAvatar, childTypeKey, style, ...props }: Props) {
  const ui = useUi()
  const { charcoal20, charcoal50, whiteSurface } = ui.std.color
  return (
    <TouchableView
      accessibilityLabel="Change Photo"
      {...props}
      style={[frame, { borderColor: ui.color.grayLight, touchColor: charcoal20 }, style]}
    >
      <AvatarImage childAvatar={childAvatar} childTypeKey={childTypeKey} style={{ borderWidth: 0 }} />
      <View style={[ui.style.absoluteFill, veil, { backgroundColor: charcoal50 }]}>
        <Image source={image('symbol_addphoto')} style={{ height: 26, tintColor: whiteSurface, width: 26 }} />
      </View>
    </TouchableView>
  )
}

/**
 * The border takes 1 on each side of 66, which leaves 64 inside. The margin of -1 makes up for it,
 * so the button takes up 64 in the layout.
 */
const frame = { borderRadius: 33, borderWidth: 1, height: 66, margin: -1, touchForeground: true, width: 66 } as const
/**
 * One less than the frame's radius of 33, to follow the inner edge of its border.
 */
const veil = { alignItems: 'center', borderRadius: 32, justifyContent: 'center' } as const
