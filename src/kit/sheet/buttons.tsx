import { Button as BaseButton, type ButtonProps } from '~/component'
import { Image, View } from '~/platform/ui'
import { image } from '~/static'
import { TouchableView, type TouchableViewProps } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'

/** The push button with room on both sides. */
export const InsetButton = ({ style, ...props }: ButtonProps) => (
  <BaseButton {...props} style={[{ marginHorizontal: 16 }, style]} />
)

/** Removes a picked value; stands at the end of its row. */
export function DeleteRowButton({ style, ...props }: Omit<TouchableViewProps, 'children'>) {
  const ui = useUi()
  return (
    <TouchableView accessibilityLabel="Remove" accessibilityRole="button" hitSlop={{ left: 16, right: 8 }} {...props}>
      <View style={[{ alignItems: 'center', height: 60, justifyContent: 'center', minHeight: 44 }, style]}>
        <Image source={image('symbol_close')} style={{ height: 20, tintColor: ui.color.kuviBlueWhite, width: 20 }} />
      </View>
    </TouchableView>
  )
}
