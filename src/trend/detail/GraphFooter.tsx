import { ScrollView, StyleSheet, View } from '~/platform/ui'
import type { ColorKey } from '~/ui/palette'
import { Row } from '~/ui/Row'
import { Caption } from '~/ui/text'
import { scr, useUi } from '~/ui/uiConfig'
import { describeChange, toLegend } from '../describe'
import type { DiffInfo, VariantInfo } from '../sum/types'
import { UpDownImage } from '../UpDownImage'

interface Props {
  colorKey: ColorKey
  diff: DiffInfo | undefined
  variantz: readonly VariantInfo[]
}

/** What the amount in view consists of, and how it has changed. Its height is fixed, so that the days above don't jump. */
export function GraphFooter({ colorKey, diff, variantz }: Props) {
  const { color } = useUi()
  return (
    <ScrollView contentContainerStyle={styles.content} style={styles.footer} testID="graphFooter">
      <VariantLegend data={variantz} />
      <View style={styles.change}>
        {diff?.hasArrow ? (
          <Row aria-label={describeChange(diff)} gap={8} role="img">
            <View style={[styles.swatch, { backgroundColor: color[colorKey] }]}>
              <UpDownImage value={diff.amountValue} />
            </View>
            <Caption weight="semiBold">{diff.amountLabeled}</Caption>
          </Row>
        ) : null}
        <Caption center lineHeight={19} style={{ maxWidth: 240 }}>
          {diff?.detail}
        </Caption>
      </View>
    </ScrollView>
  )
}

function VariantLegend({ data }: { data: readonly VariantInfo[] }) {
  const { std } = useUi().color
  const shown = toLegend(data)
  if (shown.length === 0) return null
  return (
    <View style={styles.legend}>
      {shown.map(({ amount, colorKey, label }) => (
        <Row gap={6} key={label}>
          <View style={[styles.swatch, { backgroundColor: std[colorKey] }]} />
          <Caption>{label}</Caption>
          <Caption numberOfLines={1} weight="semiBold">
            {amount}
          </Caption>
        </Row>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  footer: { flexBasis: scr(180, 110), flexGrow: 0, flexShrink: 0 },
  content: { flexGrow: 1, gap: scr(20, 8), justifyContent: 'center', paddingHorizontal: 16, paddingVertical: 8 },
  legend: { columnGap: 16, flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', rowGap: 8 },
  change: { alignItems: 'center', gap: 6 },
  swatch: { alignItems: 'center', borderRadius: 5, height: 16, justifyContent: 'center', width: 16 },
})
