import type { Ref } from 'react'
import { View, type ViewProps, type ViewStyle } from '~/platform/ui'

export interface RowProps extends ViewProps {
  gap?: number
  align?: ViewStyle['alignItems']
  justify?: ViewStyle['justifyContent']
  ref?: Ref<View>
}

/** Things side by side, their middles on one line unless `align` says otherwise. */
export function Row({ gap, align = 'center', justify, style, ...props }: RowProps) {
  return <View {...props} style={[{ alignItems: align, flexDirection: 'row', gap, justifyContent: justify }, style]} />
}
