import { getFontScale, View, type ViewProps } from '~/platform/ui'
import { omitStyle, type Style } from '~/ui/style'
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

/** A bar whose text follows its end. */
export function LabeledGraph({ value, label, color, error, graphStyle, style, ...props }: LabeledGraphProps) {
  const { borderRadius = 3, labelMargin = 8, labelWidth: usualWidth = 80 } = graphStyle ?? {}
  const scale = Math.max(1, getFontScale())
  const labelWidth = usualWidth * scale
  return (
    <View {...props} style={[{ paddingRight: labelMargin + labelWidth }, omitStyle(style, 'paddingRight')]}>
      <View
        style={[
          line,
          { minHeight: 18 * scale, minWidth: 2 * borderRadius, width: `${100 * (clamp(value, 0, 1) || 0)}%` },
        ]}
      >
        <View style={{ backgroundColor: color, borderRadius, height: 2 * borderRadius }} />
        <Caption
          color={error ? 'redError' : undefined}
          numberOfLines={1}
          style={{
            left: '100%',
            marginLeft: labelMargin,
            maxWidth: labelWidth,
            position: 'absolute',
            width: labelWidth,
          }}
        >
          {label}
        </Caption>
      </View>
    </View>
  )
}

const line = { justifyContent: 'center', maxWidth: '100%' } as const
