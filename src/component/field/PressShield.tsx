import type { SyntheticEvent } from 'react'
import { View, type ViewProps } from '~/platform/ui'
import type { Style } from '~/ui/style'

interface Props extends Omit<ViewProps, 'style'> {
  /** False lets presses through. */
  on?: boolean
  style?: Style
}

/** Keeps presses on an input from reaching the row around it, which would close the field. Readers and the keyboard don't see it. */
export function PressShield({ on = true, ...props }: Props) {
  return <View {...props} {...(on ? shield : noShield)} />
}

const shield = { onClick: (event: SyntheticEvent) => event.stopPropagation(), onStartShouldSetResponder: () => true }
const noShield = { onClick: undefined, onStartShouldSetResponder: undefined }
