import { memo } from 'react'
import { Box } from '~/platform/ui'
import { useUi } from '~/ui/uiConfig'
import { fromDayIndex } from '~/util/date'
import { DayHeaderSize } from './DayHeader'
import { DayPills } from './DayPills'
import { getInfoByDayIndex } from './dayInfo'
import { describeDay } from './describeDay'
import { layOutPills, type PillDay, type PillInfo } from './layOutPills'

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
  return <Picture {...props} nowOrNext2Dts={Math.min(nowDt.getTime(), fromDayIndex(props.dayIndex + 2).getTime())} />
}

function DayPicture<I extends PillInfo>(props: Omit<Props<I>, 'nowDt'> & { nowOrNext2Dts: number }) {
  const { trackInfoz, matchTrackInfo, marginHorizontal, nowOrNext2Dts } = props
  const ui = useUi()
  if (!trackInfoz) return <Box aria-busy style={day} />

  const { dateDts, nextDateDts, accessibleDate } = getInfoByDayIndex(props.dayIndex)
  const infoz = matchTrackInfo ? trackInfoz.filter((info) => matchTrackInfo(info)) : trackInfoz
  const nowOrLastDts = Math.min(nowOrNext2Dts, nextDateDts)
  return (
    <Box
      role="img"
      aria-label={`${props.name ? `${props.name}, ` : ''}${accessibleDate}: ${describeDay(infoz, ui)}`}
      style={{ ...day, marginInline: marginHorizontal }}
    >
      <DayPills
        {...{ dateDts, nextDateDts }}
        pillz={layOutPills(infoz, { ...props, dateDts, nextDateDts, nowOrLastDts })}
      />
    </Box>
  )
}
const Picture = memo(DayPicture) as typeof DayPicture

const day = { position: 'relative', flex: 1, marginBlock: DayHeaderSize.graphMarginVertical, overflow: 'clip' } as const
