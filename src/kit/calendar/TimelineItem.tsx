import { memo } from 'react'
import { Box, StyleSheet, View } from '~/platform/ui'
import { useUi } from '~/ui/uiConfig'
import { fromDayIndex } from '~/util/date'
import { ComboPill } from './ComboPill'
import { DayHeaderSize } from './DayHeader'
import { getInfoByDayIndex } from './dayInfo'
import { describeDay } from './describeDay'
import { layOutPills, type PillDay, type PillInfo } from './layOutPills'
import { percent } from './night'

export interface PillOptions<I> extends Pick<PillDay, 'trackMinMinutes' | 'trackFixedMinutes'> {
  /** The records that it refuses are left out. */
  matchTrackInfo?(info: I): boolean
}

interface Props<I> extends PillOptions<I> {
  dayIndex: number
  nowDt: Date
  /** In the order of their begin; nothing while they are being read. */
  trackInfoz: readonly I[] | null | undefined
  marginHorizontal?: number
  /** Whose day it is, where a screen reader has to tell two apart. */
  name?: string
}

/** One day's records as pills, from midnight at the top to midnight at the bottom. */
export function TimelineItem<I extends PillInfo>({ nowDt, ...props }: Props<I>) {
  // the passing minutes don't draw earlier days again
  return <Pills {...props} nowOrNext2Dts={Math.min(nowDt.getTime(), fromDayIndex(props.dayIndex + 2).getTime())} />
}

function DayPills<I extends PillInfo>(props: Omit<Props<I>, 'nowDt'> & { nowOrNext2Dts: number }) {
  const { trackInfoz, matchTrackInfo, marginHorizontal, nowOrNext2Dts } = props
  const ui = useUi()
  const { color } = ui
  if (!trackInfoz) return <View aria-busy style={styles.day} />

  const { dateDts, nextDateDts, accessibleDate } = getInfoByDayIndex(props.dayIndex)
  const infoz = matchTrackInfo ? trackInfoz.filter((info) => matchTrackInfo(info)) : trackInfoz
  const nowOrLastDts = Math.min(nowOrNext2Dts, nextDateDts)
  const share = (instant: number) => (instant - dateDts) / (nextDateDts - dateDts)
  return (
    <View
      role="img"
      aria-label={`${props.name ? `${props.name}, ` : ''}${accessibleDate}: ${describeDay(infoz, ui)}`}
      style={[styles.day, { marginHorizontal }]}
    >
      {layOutPills(infoz, { ...props, dateDts, nextDateDts, nowOrLastDts }).map((pill) => (
        <ComboPill
          key={pill.key}
          color={color[pill.colorKey]}
          halfColor={pill.halfColorKey && color[pill.halfColorKey]}
          style={{
            inset: `${percent(share(pill.begin))} 0 ${percent(1 - share(pill.end))}`,
            borderWidth: `${pill.hasPrev ? 0 : 1}px 0 ${pill.hasNext ? 0 : 1}px`,
            borderColor: color.whiteNight,
            opacity: pill.include ? undefined : 0.25,
          }}
        >
          {pill.error && <Box style={{ top: 0, bottom: 0, left: 0, width: 4, backgroundColor: color.redError }} />}
        </ComboPill>
      ))}
    </View>
  )
}
const Pills = memo(DayPills) as typeof DayPills

const styles = StyleSheet.create({
  day: { flex: 1, marginVertical: DayHeaderSize.graphMarginVertical, overflow: 'hidden' },
})
