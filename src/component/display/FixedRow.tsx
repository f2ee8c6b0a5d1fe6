import type { ReactNode } from 'react'
import { View, type ViewProps } from '~/platform/ui'
import type { Style } from '~/ui/style'
import { Body, Title } from '~/ui/text'
import { isPresent } from '~/util/maybe'

export interface FixedRowProps extends Omit<ViewProps, 'style' | 'children'> {
  label?: string
  /** The first stands out; the others follow in parentheses, e.g. the same amount in another unit. */
  value?: ReactNode | readonly ReactNode[]
  style?: Style
}

/** A row that only tells, e.g. a total. */
export function FixedRow({ label, value, style, ...props }: FixedRowProps) {
  const values = (Array.isArray(value) ? value : [value]).filter(isPresent)
  return (
    <View {...props} style={[row, style]}>
      <Title lineHeight={22} numberOfLines={1} style={{ flexShrink: 1 }}>
        {label}
      </Title>
      <View style={values.length > 0 && { marginLeft: 8 }}>
        {values.map((each, index) => (
          <Body
            // biome-ignore lint/suspicious/noArrayIndexKey: values have no other name
            key={index}
            numberOfLines={1}
            size={index ? 13 : 16}
            lineHeight={index ? undefined : 22}
            style={{ textAlign: 'right' }}
          >
            {index ? <>({each})</> : each}
          </Body>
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
