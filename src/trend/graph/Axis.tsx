import { memo, useState } from 'react'
import { DashedHorizontalLine, type LayoutChangeEvent, StyleSheet, View } from '~/platform/ui'
import { Caption } from '~/ui/text'
import { uiStyle, useUi } from '~/ui/uiConfig'
import { type AxisInfo, bottomForAxis } from './axisInfo'

interface Props {
  axisInfo: AxisInfo
  /** Marked with "AVG", unless it is 0. */
  average?: number
}

/** The scale beside a graph. Screen readers pass it over: each column says its amount. */
export const Axis = memo(function Axis({ average, axisInfo: { range, tickz } }: Props) {
  const { color } = useUi()
  const [height, setHeight] = useState(USUAL_HEIGHT)
  const measure = ({ nativeEvent: { layout } }: LayoutChangeEvent) => layout.height && setHeight(layout.height)
  const toPoints = (value: number) => (value * height) / range
  // half a label behind the marker would be read as another number
  const isBehindMarker = ({ label = '', value }: AxisInfo['tickz'][number]) => {
    if (!average) return false
    // "1h 30m" takes two lines
    const labelHeight = LINE * label.split(' ').length
    const below = value === 0 ? -2 : value === range ? labelHeight - 2 : labelHeight / 2
    const bottom = toPoints(value - average) - below
    return bottom < MARKER && bottom + labelHeight > 0
  }
  return (
    <View aria-hidden onLayout={measure} style={uiStyle.absoluteFill} testID="axis">
      {tickz.slice(1, -1).map(({ value }) => (
        <View
          key={value}
          style={[styles.tick, { backgroundColor: color.grayLight, bottom: bottomForAxis(value, range) }]}
        />
      ))}
      {tickz
        .filter((tick) => tick.label !== undefined && !isBehindMarker(tick))
        .map(({ label, value }) => (
          // without a height of its own, so that a label of two lines stands on its level like one of one line
          <View
            key={value}
            style={[
              styles.level,
              { bottom: bottomForAxis(value, range) },
              value === 0 && styles.lowest,
              value === range && styles.highest,
            ]}
          >
            <Caption lineHeight={LINE} maxFontSizeMultiplier={1.2} size={11} style={styles.label}>
              {label}
            </Caption>
          </View>
        ))}
      {average ? (
        <View style={[styles.average, { backgroundColor: color.kuviBlueLight, bottom: bottomForAxis(average, range) }]}>
          <Caption allowFontScaling={false} color="whiteWhite" lineHeight={MARKER} size={10} weight="semiBold">
            AVG
          </Caption>
        </View>
      ) : null}
    </View>
  )
})

/** Until the axis is measured. */
const USUAL_HEIGHT = 400
const LINE = 12
const MARKER = 16

/** A line behind the columns for each label between the lowest and the highest. */
export const Grid = memo(function Grid({ axisInfo: { range, tickz } }: Pick<Props, 'axisInfo'>) {
  const { color } = useUi()
  return tickz
    .slice(1, -1)
    .filter(({ label }) => label !== undefined)
    .map(({ value }) => (
      <DashedHorizontalLine
        color={color.grayLight}
        key={value}
        originRight
        style={[styles.line, { bottom: bottomForAxis(value, range) }]}
      />
    ))
})

const styles = StyleSheet.create({
  tick: { height: 1, position: 'absolute', right: 0, width: 4 },
  level: { height: 0, justifyContent: 'center', left: 0, position: 'absolute', right: 6 },
  lowest: { justifyContent: 'flex-end', marginBottom: 2 },
  highest: { justifyContent: 'flex-start', marginBottom: -2 },
  label: { flexShrink: 0, textAlign: 'right' },
  average: {
    borderBottomRightRadius: 0,
    borderRadius: 5,
    marginBottom: -1,
    paddingHorizontal: 4,
    position: 'absolute',
    right: 0,
  },
  line: { left: 0, position: 'absolute', right: 0 },
})
