import { Caret } from '~/component'
import type { Style } from '~/ui/style'
import { Caption } from '~/ui/text'
import { TouchableView, type TouchableViewProps } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'

export interface ButtonRowProps extends Omit<TouchableViewProps, 'children'> {
  label: string
  /** Given: the row opens something below it, which is closed while this is true. */
  expandArrow?: boolean
  textStyle?: Style
}

/** A line of a card that leads on. */
export function ButtonRow({ expandArrow, label, style, textStyle, ...props }: ButtonRowProps) {
  const ui = useUi()
  return (
    <TouchableView {...props} style={[row, { touchColor: ui.color.grayLight }, style]}>
      <Caption style={[{ flex: 1 }, textStyle]}>{label}</Caption>
      <Caret color={ui.color.kuviBlueWhite} to={expandArrow === undefined ? 'right' : expandArrow ? 'down' : 'up'} />
    </TouchableView>
  )
}

const row = {
  alignItems: 'center',
  flexDirection: 'row',
  gap: 16,
  minHeight: 48,
  paddingHorizontal: 16,
  paddingVertical: 8,
} as const
