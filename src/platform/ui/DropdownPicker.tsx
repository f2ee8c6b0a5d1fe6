/*
 * Shows a list of choices as a browser select inside a React Native View, with an arrow drawn over
 * it. The parent holds the choice: its value is looked up in the items to get a position for the
 * element, and a change goes back the other way and is reported through onValueChange. The picture
 * follows once the parent passes the new value.
 */
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewProps } from 'react-native'
import { FONT } from './css'
import { createElement } from './element'

export interface DropdownPickerItem<T> {
  key?: string | number
  label: string
  value: T
  /**
   * Colors the item in the list and, while it is chosen, the closed dropdown too, ahead of the
   * color in itemStyle.
   */
  color?: string
}
export interface DropdownPickerProps<T> extends ViewProps {
  items: readonly DropdownPickerItem<T>[]
  selectedValue: T | null | undefined
  onValueChange?: (value: T, index: number) => void
  itemStyle?: StyleProp<TextStyle>
  /** False: shown, but not changeable. */
  enabled?: boolean
}

/** The phone's own dropdown. Values may be anything: the element only knows positions. */
export function DropdownPicker<T>({
  items,
  selectedValue,
  onValueChange,
  itemStyle,
  enabled = true,
  style,
  accessibilityLabel,
  testID,
  ...props
}: DropdownPickerProps<T>) {
  // Compared by identity, so an object has to be the very one in the items, and the first of two
  // equal values wins. No match gives -1, the value of the empty option below.
  const selected = items.findIndex(({ value }) => value === selectedValue)
  // The color is split off because the arrow needs it by itself and a chosen item's own color may
  // override it.
  const { color = 'var(--ui-text)', ...text } = StyleSheet.flatten(itemStyle) ?? {}
  return (
    <View {...props} style={[{ justifyContent: 'center', minHeight: 48 }, style]}>
      {createElement('select', {
        value: selected,
        disabled: !enabled,
        'aria-label': accessibilityLabel,
        testID,
        onChange: ({ target }: { target: HTMLSelectElement }) => {
          // The element gives its position as text, "2" for the third item. A position without an
          // item reports nothing.
          const index = Number(target.value)
          const item = items[index]
          if (item) onValueChange?.(item.value, index)
        },
        style: [look, text, { color: items[selected]?.color ?? color }],
        children: [
          // a value that no item has shows nothing chosen, rather than the first item
          selected < 0 && <option key="none" value={-1} disabled hidden />,
          ...items.map(({ key, label, color: own }, index) => (
            <option key={key ?? index} value={index} style={{ color: own }}>
              {label}
            </option>
          )),
        ],
      })}
      <View
        pointerEvents="none"
        style={{ position: 'absolute', right: 14, top: 0, bottom: 0, justifyContent: 'center' }}
      >
        <svg width="12" height="8" viewBox="0 0 12 8" aria-hidden="true">
          <path
            d="M1.5 1.5 6 6l4.5-4.5"
            fill="none"
            stroke={String(color)}
            strokeWidth="2"
            strokeLinecap="round"
            strokeLinejoin="round"
            opacity="0.6"
          />
        </svg>
      </View>
    </View>
  )
}

/**
 * Removes the browser's own arrow and keeps room for the drawn one, which is 12 wide and 14 from
 * the edge: 26 of the 34 on the right.
 */
const look = {
  appearance: 'none',
  backgroundColor: 'transparent',
  borderWidth: 0,
  width: '100%',
  minHeight: 48,
  paddingLeft: 16,
  paddingRight: 34,
  fontSize: 16,
  fontFamily: FONT,
  cursor: 'pointer',
}
