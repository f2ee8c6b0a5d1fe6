/*
 * Draws the two kinds of row in a search list, a name to select and an offer to add the typed one,
 * in a shared frame with a radio mark. Both are memoised and pass their row back on a press, so
 * the parent can give all rows one handler. A new handler or row object on each draw would undo
 * that.
 */
import { memo, type ReactNode } from 'react'
import { RadioMark } from '~/component/choice/RadioMark'
import { Text, View } from '~/platform/ui'
import { Body, Caption } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import type { Match, SearchRow } from './sections'

interface RowProps {
  row: SearchRow
  onPress: (row: SearchRow) => void
}
interface ItemProps extends RowProps {
  value: boolean
  renderIcon?: (item: { key: string; value: boolean }) => ReactNode
}

/** A name to select. */
export const SearchListItem = memo(function SearchListItem({ onPress, renderIcon, row, value }: ItemProps) {
  const { info, name } = row
  // An empty result leaves out the icon's margin too.
  const icon = renderIcon?.({ key: name, value })
  return (
    <RadioButtonRow
      accessibilityState={{ checked: value }}
      icon={icon}
      info={info}
      label={name}
      onPress={() => onPress(row)}
      value={value}
    >
      <Emphasised match={row.match} text={name} />
    </RadioButtonRow>
  )
})

/** Takes over what was typed. */
export const SearchListAddItem = memo(function SearchListAddItem({ onPress, row }: RowProps) {
  // Serves as the visible text, the accessibility label and the test ID.
  const label = `Add “${row.name}”`
  return (
    <RadioButtonRow label={label} onPress={() => onPress(row)} value={false}>
      {label}
    </RadioButtonRow>
  )
})

/** What was found stands out from the rest of the name. */
function Emphasised({ match, text }: { match: Match | undefined; text: string }) {
  const { color } = useUi()
  // Names found by their second line or despite wider gaps have no match, nor do rows outside a
  // search; they are drawn undimmed.
  if (!match) return text
  // For tato in Sweet Potato, at 8 and length 4 give 12: the first eight characters are dimmed. An
  // empty query matches with length 0, which dims the whole name.
  const end = match.at + match.length
  const dimmed = { color: color.charcoal50 }
  return (
    <>
      <Text style={dimmed}>{text.slice(0, match.at)}</Text>
      {text.slice(match.at, end)}
      <Text style={dimmed}>{text.slice(end)}</Text>
    </>
  )
}

interface FrameProps {
  /**
   * Its presence makes the row a checkbox to screen readers; without it the row is a button.
   */
  accessibilityState?: { checked: boolean }
  icon?: ReactNode
  info?: string
  /**
   * Needed beside the children, which may be styled pieces rather than a string.
   */
  label: string
  onPress: () => void
  value: boolean
  children: ReactNode
}

function RadioButtonRow({ accessibilityState, children, icon, info, label, onPress, value }: FrameProps) {
  const ui = useUi()
  const { grayLight, whiteSurface } = ui.color
  return (
    <TouchableView
      accessibilityLabel={info ? `${label}, ${info}` : label}
      accessibilityRole={accessibilityState ? 'checkbox' : 'button'}
      accessibilityState={accessibilityState}
      onPress={onPress}
      style={[frame, { backgroundColor: whiteSurface, borderBottomColor: grayLight }]}
      testID={label}
    >
      {icon ? <View style={{ marginRight: 12 }}>{icon}</View> : null}
      <View style={{ flex: 1, marginRight: 12 }}>
        <Body numberOfLines={2}>{children}</Body>
        {info ? (
          <Caption numberOfLines={1} size={12} style={{ marginTop: 2, opacity: 0.7 }}>
            {info}
          </Caption>
        ) : null}
      </View>
      <RadioMark value={value} />
    </TouchableView>
  )
}

/**
 * A minimum height, so that two lines of name or a second line can make the row taller.
 */
const frame = {
  alignItems: 'center',
  borderBottomWidth: 1,
  flexDirection: 'row',
  minHeight: 56,
  paddingHorizontal: 16,
  paddingVertical: 4,
} as const
