import { memo } from 'react'
import { View, type ViewProps } from '~/platform/ui'
import { useUi } from './uiConfig'

export interface SepProps extends ViewProps {
  vertical?: boolean
}

/** A line between two things. */
export const Sep = memo(function Sep({ vertical, style, ...props }: SepProps) {
  const { color } = useUi()
  return <View {...props} style={[vertical ? across : along, { backgroundColor: color.grayLight }, style]} />
})

const along = { height: 1, width: '100%' } as const
const across = { height: '100%', width: 1 } as const
