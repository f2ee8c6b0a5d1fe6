import { memo, useMemo } from 'react'
import { Caret, MultiImage } from '~/component'
import type { NightBeginEnd } from '~/model/childType'
import type { TrendSelection } from '~/model/trend/timePeriod'
import { StyleSheet, View } from '~/platform/ui'
import { Body, Caption, Title } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { uiStyle, useUi } from '~/ui/uiConfig'
import { describeItem, toHeadline, toKnown, toLegend } from '../describe'
import type { TrendTypeItem } from '../sum/TrendTypeItem'
import type { VariantInfo } from '../sum/types'
import { UpDownImage } from '../UpDownImage'

export interface TrendRowProps {
  /** Absent while the records are read: the row then shows no amount, rather than zeros. */
  trendTrackInfo: TrendSelection | undefined
  /** Records are missing on this device. */
  isPartial?: boolean
  nightBeginEnd: NightBeginEnd
  nowDt: Date
  onPress(type: TrendTypeItem): void
  /** The end of the rows' click names. */
  tagBase?: string
}

/** One trend: its amount, its change, and what it consists of. */
export const TrendSummaryItem = memo(function TrendSummaryItem(props: TrendRowProps & { type: TrendTypeItem }) {
  const { isPartial, nightBeginEnd, nowDt, onPress, tagBase, trendTrackInfo, type } = props
  const ui = useUi()
  const item = useMemo(
    () => toKnown(trendTrackInfo && type.toSummary(trendTrackInfo, nowDt, ui, { nightBeginEnd }), isPartial),
    [isPartial, nightBeginEnd, nowDt, trendTrackInfo, type, ui],
  )
  const { colorKey, label } = type.props
  // voice control finds a row by the title that it shows
  const name = type.title === label ? label : `${type.title} (${label})`
  return (
    <View testID={`trend_${type.key}`}>
      <View aria-hidden style={styles.row}>
        <Name type={type} />
        <View style={styles.amountLine}>
          <Body size={17} style={styles.fill} weight="medium">
            {item ? toHeadline(item) : isPartial && 'Loading…'}
          </Body>
          {item?.diff?.hasArrow ? (
            <View style={[styles.pill, { backgroundColor: ui.color[colorKey] }]}>
              <UpDownImage value={item.diff.amountValue} />
              <Caption numberOfLines={1} style={{ color: ui.color.std.kuviBlueWhite }} weight="medium">
                {item.diff.amount}
              </Caption>
            </View>
          ) : null}
        </View>
        {item && toLegend(item.variantz).map((variant) => <TrendLegendItem key={variant.label} {...variant} />)}
      </View>
      {/* over the figures, not around them: it says them as a sentence, and a button's name must repeat what it holds word for word */}
      <TouchableView
        accessibilityLabel={item ? `${name}: ${describeItem(item)}` : name}
        onPress={() => onPress(type)}
        style={[uiStyle.absoluteFill, { touchColor: `color-mix(in srgb, ${ui.color.whiteSurface} 50%, transparent)` }]}
        tagClick={tagBase && `${type.key}_${tagBase}`}
      />
    </View>
  )
})

/** What stays when the period changes. */
const Name = memo(function Name({ type }: { type: TrendTypeItem }) {
  const ui = useUi()
  return (
    <View style={styles.name}>
      <MultiImage imageProps={type.getImageProps(ui)} style={styles.icon} />
      <Title style={styles.fill}>{type.title}</Title>
      <Caret color={ui.color.kuviBlueWhite} to="right" />
    </View>
  )
})

function TrendLegendItem({ amount, colorKey, label }: VariantInfo) {
  const { color } = useUi()
  return (
    <View style={styles.legend}>
      <View style={[styles.swatch, { backgroundColor: color[colorKey] }]} />
      <Caption numberOfLines={1} style={styles.fill}>
        {label}
      </Caption>
      <Caption numberOfLines={1}>{amount}</Caption>
    </View>
  )
}

const ICON = 40
const line = { alignItems: 'center', flexDirection: 'row', gap: 8 } as const
const styles = StyleSheet.create({
  row: { paddingLeft: 16 + ICON + 16, paddingRight: 20, paddingVertical: 14 },
  name: { ...line, minHeight: 24 },
  icon: { height: ICON, left: -ICON - 16, position: 'absolute', top: 4, width: ICON },
  fill: { flex: 1 },
  amountLine: { ...line, marginVertical: 2, minHeight: 26 },
  pill: { ...line, borderRadius: 13, gap: 2, maxWidth: '50%', paddingLeft: 6, paddingRight: 10, paddingVertical: 3 },
  legend: { ...line, marginTop: 4 },
  swatch: { borderRadius: 4, height: 12, width: 12 },
})
