import { StyleSheet, View } from '~/platform/ui'
import type { ColorKey } from '~/ui/palette'
import { useUi } from '~/ui/uiConfig'
import { toDayIndex } from '~/util/date'
import { getInfoByDayIndex } from './dayInfo'
import { percent } from './night'

interface Props {
  nowDt: Date
  /** From the edges of the parent, which stands for a day. */
  left: number
  right: number
  /** False where the line goes on in the next column. */
  dot?: boolean
  colorKey?: ColorKey
}

/** The line at the present time of day. */
export function TimeIndicator({ nowDt, left, right, dot = true, colorKey = 'kuviBlueWhite' }: Props) {
  const backgroundColor = useUi().color[colorKey]
  const { dateDts, nextDateDts } = getInfoByDayIndex(toDayIndex(nowDt))
  const top = percent((nowDt.getTime() - dateDts) / (nextDateDts - dateDts))
  return (
    <View style={[styles.frame, { left, right }]}>
      <View testID="nowLine" style={[styles.line, { top, backgroundColor }]}>
        {dot && <View style={[styles.dot, { backgroundColor }]} />}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  frame: { position: 'absolute', top: 2, bottom: 3, pointerEvents: 'none' },
  line: { position: 'absolute', left: 0, right: 0, height: 1 },
  dot: { position: 'absolute', top: -3, right: 0, width: 7, height: 7, borderRadius: 3.5 },
})
