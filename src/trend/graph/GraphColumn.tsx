import { memo } from 'react'
import { ComboPill, getInfoByDayIndex, type ItemLayout } from '~/kit/calendar'
import { DashedHorizontalLine, StyleSheet, View } from '~/platform/ui'
import { useUi } from '~/ui/uiConfig'
import { describeItem } from '../describe'
import type { GraphDay } from '../sum/types'
import { bottomForAxis } from './axisInfo'
import { toBarPartz, toPillPartz } from './partz'

interface Props {
  day: GraphDay
  /** The value at the top. */
  range: number
  /** One pill a record, in the place of a bar. */
  hasPills: boolean
  /** Of the day's period. */
  average?: number
  numColumns: number
  itemLayout: ItemLayout
}

/** One day of a graph. */
export const GraphColumn = memo(function GraphColumn({ average, day, hasPills, itemLayout, numColumns, range }: Props) {
  const { color } = useUi()
  const [barInset, pillInset] = numColumns > 7 ? [3, 2] : numColumns > 2 ? [8, 6] : [24, 20]
  const inset = hasPills ? pillInset : barInset
  return (
    <View
      aria-label={`${getInfoByDayIndex(day.dayIndex).accessibleDate}: ${describeItem({ ...day, diff: day.diffGraph ?? day.diff })}`}
      role="img"
      style={styles.column}
      testID="graphColumn"
    >
      {(hasPills ? toPillPartz(day) : toBarPartz(day)).map(({ colorKey, from, halfColorKey, to }) => (
        <ComboPill
          color={color[colorKey]}
          halfColor={halfColorKey && color[halfColorKey]}
          key={from}
          style={{
            ...(hasPills && pill),
            bottom: bottomForAxis(from, range),
            left: inset,
            right: inset,
            top: bottomForAxis(range - to, range),
          }}
        />
      ))}
      {average ? (
        // it begins at the edge of the page, so that its dashes go on from column to column
        <DashedHorizontalLine
          color={color.kuviBlueLight}
          originRight
          style={[styles.average, { bottom: bottomForAxis(average, range), right: -itemLayout.offset }]}
          testID="averageLine"
        />
      ) : null}
    </View>
  )
})

const pill = { borderRadius: 3, marginBlock: 1 }
const styles = StyleSheet.create({
  column: { flex: 1, overflow: 'hidden' },
  average: { height: 2, left: 0, marginBottom: -1, position: 'absolute' },
})
