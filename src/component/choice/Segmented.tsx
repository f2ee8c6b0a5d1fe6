import { Text, View } from '~/platform/ui'
import { flattenStyle, omitStyle, pickStyle, type Style } from '~/ui/style'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import { nightEdge, shadow } from '../basic/shadow'
import type { ChoiceItem, ChoiceValue } from './data'
import { chooseByArrows, radioStop } from './radioKeys'

export interface SegmentedProps<V> {
  data: readonly ChoiceItem<V>[]
  value?: V | null
  onChange?: (value: V) => void
  /** Makes the value clearable, by a press on the chosen segment. */
  onClear?: () => void
  /** What a phone's own control calls its segment for "nothing". */
  labelClear?: string
  disabled?: boolean
  equalWidthItems?: boolean
  accessibilityLabel?: string
  /** `tintColor` is the ground of the chosen segment. */
  style?: Style
  selectedStyle?: Style
  tagClick?: string | null
  testID?: string
}

/** One of a few values, side by side. */
export function Segmented<V extends ChoiceValue>({
  accessibilityLabel,
  data,
  disabled,
  equalWidthItems = true,
  labelClear: _,
  onChange,
  onClear,
  selectedStyle,
  style,
  tagClick,
  testID,
  value,
}: SegmentedProps<V>) {
  const ui = useUi()
  const { kuviBlueWhite } = ui.color
  const base = flattenStyle([
    { ...ui.style.actionText, backgroundColor: ui.color.dandelionDark, color: kuviBlueWhite, fontSize: 14 },
    style,
  ])
  const tint = base?.tintColor ?? ui.color.whiteSurface2
  const text = [{ textAlign: 'center' } as const, pickStyle(base, 'text')]
  const selectedText = [text, { color: kuviBlueWhite }, pickStyle(selectedStyle, 'text')]
  const item = equalWidthItems ? equalItem : ownWidthItem
  const selectedItem = [item, { backgroundColor: tint }, shadow(ui, 0.15, 1, 2), pickStyle(selectedStyle, 'bg')]
  const stop = radioStop(data.map((each) => each.value === value))
  return (
    <View
      {...{ onKeyDown: chooseByArrows }}
      accessibilityLabel={accessibilityLabel}
      accessibilityRole="radiogroup"
      style={[row, nightEdge(ui), omitStyle(base, 'text', 'image')]}
      testID={testID}
    >
      {data.map((each, index) => {
        const label = each.label ?? String(each.value)
        const selected = each.value === value
        const fixed = selected && !onClear
        return (
          <TouchableView
            accessibilityRole="radio"
            accessibilityState={{ checked: selected }}
            disabled={disabled}
            focusable={index === stop}
            // biome-ignore lint/suspicious/noArrayIndexKey: values may occur twice, places can't
            key={index}
            onPress={fixed ? undefined : () => (selected ? onClear?.() : onChange?.(each.value))}
            style={selected ? selectedItem : item}
            tagClick={tagClick}
            testID={testID && `${testID}!item:${each.label || String(each.value)}`}
          >
            <Text maxFontSizeMultiplier={1.6} numberOfLines={1} style={selected ? selectedText : text}>
              {label}
            </Text>
          </TouchableView>
        )
      })}
    </View>
  )
}

const row = { borderRadius: 8, flexDirection: 'row', minHeight: 40 } as const
const ownWidthItem = {
  borderRadius: 6,
  flexGrow: 1,
  justifyContent: 'center',
  margin: 2,
  minWidth: 44,
  paddingHorizontal: 8,
} as const
const equalItem = { ...ownWidthItem, flexBasis: 0, flexShrink: 1, paddingHorizontal: 4 } as const
