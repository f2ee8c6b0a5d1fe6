/*
 * Draws one dot for each item of data and reports a press on a dot that isn't selected. It keeps
 * no state of its own: the dot at value is the selected one, so a press changes nothing here until
 * the parent passes a new value.
 */
import { View } from '~/platform/ui'
import type { Style } from '~/ui/style'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'

interface Props {
  /** One dot an item, which may bring its own look. */
  data: readonly { style?: Style; selectedStyle?: Style }[]
  /**
   * Counted from zero; a value outside of data leaves every dot unselected.
   */
  value: number
  onChange: (index: number) => void
  style?: Style
  testID: string
}

export function CarouselIndicator({ data, value, onChange, style, testID }: Props) {
  const ui = useUi()
  const { charcoal20, kuviBlueLight } = ui.color
  return (
    <View accessibilityRole="tablist" style={[{ flexDirection: 'row', height: 44 }, style]} testID={testID}>
      {data.map((item, index) => {
        const isSelected = index === value
        // The item's own style stands last, so it can override the colour chosen here.
        const look = isSelected
          ? [{ backgroundColor: kuviBlueLight }, item.selectedStyle]
          : [{ backgroundColor: charcoal20 }, item.style]
        return (
          <TouchableView
            accessibilityLabel={`Page ${index + 1} of ${data.length}`}
            accessibilityRole="tab"
            accessibilityState={{ selected: isSelected }}
            // biome-ignore lint/suspicious/noArrayIndexKey: a dot is its position
            key={index}
            onPress={() => !isSelected && onChange(index)}
            style={{ justifyContent: 'center' }}
            testID={`${testID}_${index}`}
          >
            <View style={[dot, look]} />
          </TouchableView>
        )
      })}
    </View>
  )
}

const dot = { borderRadius: 4, height: 8, marginHorizontal: 4, width: 8 } as const
