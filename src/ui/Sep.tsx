import { memo } from 'react'
import { View, type ViewProps } from '~/platform/ui'
import { type Ui, useUi } from './uiConfig'

export interface SepProps extends ViewProps {
  vertical?: boolean
  ui?: Ui
}

/** A line between two things. */
export const Sep = memo(function Sep({ vertical, style, ui, ...props }: SepProps) {
  const { color } = useUi({ ui })
  return <View {...props} style={[vertical ? across : along, { backgroundColor: color.grayLight }, style]} />
})

const along = { height: 1, width: '100%' } as const
const across = { height: '100%', width: 1 } as const
