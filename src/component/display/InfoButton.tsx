/*
 * Draws a small bordered, pressable box with an optional icon and a one-line caption, taking its
 * colors from the theme. Without `onPress` it is disabled, unless the caller sets `disabled`
 * itself.
 */
import type { ReactNode } from 'react'
import { partitionStyle } from '~/ui/style'
import { Caption } from '~/ui/text'
import { TouchableView, type TouchableViewProps } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'

export interface InfoButtonProps extends Omit<TouchableViewProps, 'children'> {
  label?: string
  /** Before the label. */
  icon?: ReactNode
}

/** A small outlined button. */
export function InfoButton({ label, icon, onPress, disabled = !onPress, style, ...props }: InfoButtonProps) {
  const ui = useUi()
  const { kuviBlueSurface2, whiteSurface } = ui.color
  // Text entries go to the caption and have no effect without a label. The rest comes last in the
  // box's style list, so a caller's `minHeight: 28` replaces the 36 set below.
  const [textStyle, boxStyle] = partitionStyle(style, 'text')
  return (
    <TouchableView
      {...props}
      disabled={disabled}
      onPress={onPress}
      style={[box, { backgroundColor: whiteSurface, borderColor: kuviBlueSurface2 }, boxStyle]}
    >
      {icon}
      {label ? (
        <Caption center numberOfLines={1} style={textStyle}>
          {label}
        </Caption>
      ) : null}
    </TouchableView>
  )
}

const box = {
  alignItems: 'center',
  borderRadius: 6,
  borderWidth: 1,
  flexDirection: 'row',
  justifyContent: 'center',
  minHeight: 36,
  paddingHorizontal: 12,
  paddingVertical: 6,
} as const
