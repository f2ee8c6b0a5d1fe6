/*
 * Turns a list of entries into a centred, wrapping row of colour swatches, each with its caption.
 * The caller's `style` is split in two: the text part reaches the captions, the rest the row.
 */
import { View, type ViewProps } from '~/platform/ui'
import type { ColorKey } from '~/ui/palette'
import { partitionStyle, type Style } from '~/ui/style'
import { Caption } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'

export interface LegendEntry extends Omit<ViewProps, 'style'> {
  /**
   * A key into the current theme's colours, not a colour value. With `label` it forms the React
   * key, so two entries may share one of them but not both.
   */
  colorKey: ColorKey
  label: string
}
export interface LegendProps extends Omit<ViewProps, 'style'> {
  data?: readonly LegendEntry[]
  itemStyle?: Style
  pillStyle?: Style
  /** Its text part is the labels'. */
  style?: Style
}

/** What the colours of a graph mean. @public */
export function Legend({ data = [], itemStyle, pillStyle, style, ...props }: LegendProps) {
  const ui = useUi()
  const [textStyle, rowStyle] = partitionStyle(style, 'text')
  return (
    <View {...props} style={[row, rowStyle]}>
      {data.map(({ colorKey, label, ...entry }) => (
        <View key={`${colorKey} ${label}`} {...entry} style={[item, itemStyle]}>
          <View style={[swatch, { backgroundColor: ui.color[colorKey] }, pillStyle]} />
          <Caption style={textStyle}>{label}</Caption>
        </View>
      ))}
    </View>
  )
}

/**
 * The left padding of 16 balances the right margin of 16 that every item brings, so the lines look
 * centred.
 */
const row = { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', paddingLeft: 16 } as const
const item = { alignItems: 'center', flexDirection: 'row', gap: 8, marginBottom: 6, marginRight: 16 } as const
const swatch = { borderRadius: 6, height: 16, width: 16 } as const
