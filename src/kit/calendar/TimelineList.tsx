/*
 * Fills a calendar with day columns that hold pills and, where wanted, the line of the present
 * moment, over a shaded 24-hour ground. The options for pills and line are taken out here and
 * reach the columns through renderDay; the remaining props go on to CalendarList. A new nowDt
 * renews renderDay, while TimelineItem spares the pills of days before yesterday.
 */
import { useCallback } from 'react'
import type { NightBeginEnd } from '~/model/childType'
import { toDayIndex } from '~/util/date'
import type { CalendarColumn, CalendarDay } from './CalendarItem'
import { CalendarList, type CalendarListProps } from './CalendarList'
import { ColumnGrid } from './ColumnGrid'
import { GridLabels } from './GridLabels'
import type { PillInfo } from './layOutPills'
import { TimeIndicator } from './TimeIndicator'
import { type PillOptions, TimelineItem } from './TimelineItem'

export interface TimelineDay<I extends PillInfo = PillInfo> extends CalendarDay {
  /** In the order of their begin; nothing while they are being read. */
  trackInfoz?: readonly I[] | null
}

export interface TimelineListProps<I extends PillInfo = PillInfo>
  extends Omit<CalendarListProps<TimelineDay<I>>, 'axis' | 'background'>,
    PillOptions<I> {
  nightBeginEnd?: NightBeginEnd
  /** The night is shaded behind the hours too. */
  axisNightBackground?: boolean
  /** Between a column's edge and its pills. */
  columnMarginHorizontal?: number
  /** False: no line at the present moment. */
  timeIndicator?: boolean
  /** The line crosses every column, not only today's. */
  timeIndicatorAllColumns?: boolean
}

/** The calendar whose columns show 24 hours. */
export function TimelineList<I extends PillInfo>({
  nightBeginEnd,
  axisNightBackground,
  columnMarginHorizontal,
  timeIndicator = true,
  timeIndicatorAllColumns: allColumns,
  matchTrackInfo,
  trackMinMinutes,
  trackFixedMinutes,
  ...props
}: TimelineListProps<I>) {
  const { nowDt, numColumns = 7 } = props
  // The pills' margin, then the inset of the line's ends: 14 columns get 3 and 2, seven get 8 and
  // 3, one or two get 24 and 8.
  const [margin, inset] = numColumns > 7 ? [3, 2] : numColumns > 2 ? [8, 3] : [24, 8]
  const marginHorizontal = columnMarginHorizontal ?? margin

  const renderDay = useCallback(
    ({ item: { dayIndex, trackInfoz }, itemLayout }: CalendarColumn<TimelineDay<I>>) => {
      // With a line across all columns, the one at offset 0 holds its right end and the dot, and
      // the one that reaches the total holds its left end. Those between get 0 on both sides, so
      // the pieces join.
      const endsLine = !allColumns || itemLayout.offset === 0
      const beginsLine = !allColumns || itemLayout.offset + itemLayout.width === itemLayout.total
      return (
        <>
          <TimelineItem
            {...{ dayIndex, trackInfoz, nowDt, marginHorizontal, matchTrackInfo, trackMinMinutes, trackFixedMinutes }}
          />
          {timeIndicator && (allColumns || dayIndex === toDayIndex(nowDt)) && (
            <TimeIndicator
              nowDt={nowDt}
              left={beginsLine ? inset + 2 : 0}
              right={endsLine ? inset : 0}
              dot={endsLine}
            />
          )}
        </>
      )
    },
    [nowDt, marginHorizontal, inset, timeIndicator, allColumns, matchTrackInfo, trackMinMinutes, trackFixedMinutes],
  )

  // The props are spread before background and axis, so these two can't be replaced from outside.
  return (
    <CalendarList
      renderItem={renderDay}
      {...props}
      background={<ColumnGrid nightBeginEnd={nightBeginEnd} />}
      axis={
        <>
          {axisNightBackground && <ColumnGrid nightBeginEnd={nightBeginEnd} showGrid={false} />}
          {props.days && <GridLabels />}
        </>
      }
    />
  )
}
