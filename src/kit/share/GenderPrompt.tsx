/*
 * Draws a bordered card with a message and one button below it, both with default wording for a
 * missing sex, and leaves what the press does to the caller.
 */
import type { ReactNode } from 'react'
import { Button } from '~/component'
import { View, type ViewProps } from '~/platform/ui'
import type { Style } from '~/ui/style'
import { Body } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'

export interface GenderPromptProps extends Omit<ViewProps, 'style'> {
  /**
   * Replaces the default message. Only null and undefined bring the default back; an empty string
   * stays empty.
   */
  children?: ReactNode
  labelAdd?: string
  onPressAdd?: () => void
  tagClick?: string
  style?: Style
}

/** Growth charts differ by sex: asks for it where it is missing. */
export function GenderPrompt({ children, labelAdd, onPressAdd, style, tagClick, ...props }: GenderPromptProps) {
  const ui = useUi()
  return (
    <View {...props} style={[card, { backgroundColor: ui.color.whiteSurface, borderColor: ui.color.grayLight }, style]}>
      <Body lineHeight={22}>{children ?? 'Add your child’s sex to display the matching growth charts.'}</Body>
      <Button label={labelAdd ?? 'Add Now'} onPress={onPressAdd} secondary style={button} tagClick={tagClick} />
    </View>
  )
}

/**
 * Stands first in the style list, before the themed colours and the caller's `style`, so both can
 * override it.
 */
const card = { borderRadius: 8, borderWidth: 1, margin: 16, padding: 12 } as const
const button = { alignSelf: 'flex-start', borderRadius: 18, marginTop: 12, paddingHorizontal: 0 } as const
