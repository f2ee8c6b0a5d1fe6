import type { ReactNode } from 'react'
import { Text, View, type ViewProps } from '~/platform/ui'
import type { Style } from '~/ui/style'
import { useUi } from '~/ui/uiConfig'

export interface FixedRowProps extends Omit<ViewProps, 'style' | 'children'> {
  label?: string
  /** The first stands out; the others follow in parentheses, e.g. the same amount in another unit. */
  value?: ReactNode | readonly ReactNode[]
  style?: Style
}

/** A row that only tells, e.g. a total. */
export function FixedRow({ label, value, style, ...props }: FixedRowProps) {
  const ui = useUi()
  const color = ui.color.kuviBlueWhite
  const values = (Array.isArray(value) ? value : [value]).filter((each) => each !== null && each !== undefined)
  const text = { color, fontFamily: ui.fontFamily.sansSerif, textAlign: 'right' } as const
  return (
    <View {...props} style={[row, style]}>
      <Text
        numberOfLines={1}
        style={{ color, flexShrink: 1, fontFamily: ui.fontFamily.serifLt, fontSize: 18, lineHeight: 22 }}
      >
        {label}
      </Text>
      <View style={values.length > 0 && { marginLeft: 8 }}>
        {values.map((each, index) => (
          <Text
            // biome-ignore lint/suspicious/noArrayIndexKey: values have no other name
            key={index}
            numberOfLines={1}
            style={[text, index ? { fontSize: 13 } : { fontSize: 16, lineHeight: 22 }]}
          >
            {index ? <>({each})</> : each}
          </Text>
        ))}
      </View>
    </View>
  )
}

const row = {
  alignItems: 'center',
  flexDirection: 'row',
  height: 66,
  justifyContent: 'flex-end',
  paddingHorizontal: 16,
} as const
