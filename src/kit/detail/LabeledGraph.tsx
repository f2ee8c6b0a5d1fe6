import { Box, View, type ViewProps } from '~/platform/ui'
import type { Style } from '~/ui/style'
import { Caption } from '~/ui/text'
import { clamp } from '~/util/value'

export interface LabeledGraphProps extends Omit<ViewProps, 'style'> {
  /** 1 fills the row. */
  value?: number | null
  label?: string
  color: string | undefined
  error?: boolean
  graphStyle?: { borderRadius?: number; labelMargin?: number; labelWidth?: number }
  style?: Style
}

/** A bar whose text follows its end, or stands below it where the text is too large for both. */
export function LabeledGraph({ value, label, color, error, graphStyle, style, ...props }: LabeledGraphProps) {
  const { borderRadius = 3, labelMargin = 8, labelWidth = 80 } = graphStyle ?? {}
  const share = clamp(value, 0, 1) || 0
  return (
    <View {...props} style={[line, { columnGap: labelMargin }, style]}>
      <Box
        style={{
          backgroundColor: color,
          borderRadius,
          height: 2 * borderRadius,
          minWidth: 2 * borderRadius,
          position: 'relative',
          // room for the text, which grows with the phone's text size; from 130 % on the bar no longer gives way
          width: `calc(${share} * (100% - ${labelMargin}px - min(${labelWidth / 16}rem, ${1.3 * labelWidth}px)))`,
        }}
      />
      <Caption color={error ? 'redError' : undefined} style={{ flexShrink: 1 }}>
        {label}
      </Caption>
    </View>
  )
}

const line = { alignItems: 'center', flexDirection: 'row', flexWrap: 'wrap', minHeight: 18 } as const
