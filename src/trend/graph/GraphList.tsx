/*
 * Lays out a graph's days in a CalendarList, with one scale shared by the columns, the grid and
 * the axis. toAxisInfo derives that scale from the amounts of both periods, and its range then
 * helps to decide whether pills are drawn and sets how high each part reaches. Scrolling moves the
 * average marked on the axis but leaves the scale alone.
 */
import { useCallback, useMemo } from 'react'
import { type CalendarColumn, CalendarList, type CalendarListProps } from '~/kit/calendar'
import { scr, useUi } from '~/ui/uiConfig'
import type { GraphDay, TrendGraph } from '../sum/types'
import { Axis, Grid } from './Axis'
import { toAxisInfo } from './axisInfo'
import { GraphColumn } from './GraphColumn'

interface Props extends Omit<CalendarListProps<GraphDay>, 'axis' | 'background' | 'days' | 'renderItem'> {
  graphInfo: TrendGraph
  numColumns: number
  /** The newest day in view, whose period's average the axis marks. */
  scrollIndex: number
}

/** The days of a trend as bars or stacks of pills. */
export function GraphList({ graphInfo, scrollIndex, ...props }: Props) {
  const ui = useUi()
  const { numColumns } = props
  const { dayz, trendGraphTypeKey } = graphInfo
  const axisInfo = useMemo(() => toAxisInfo(graphInfo, ui), [graphInfo, ui])
  const { range } = axisInfo
  // more pills would be too thin to count
  const hasPills = trendGraphTypeKey === 'PILL' && range <= scr(50, 30)
  // A one-day period gives just two days, and the newer one's prev is then yesterday's amount, not
  // an average to draw.
  const hasAverage = dayz.length > 2

  // scrollIndex stays out of the dependencies, so scrolling keeps the same function.
  const renderItem = useCallback(
    ({ item, itemLayout }: CalendarColumn<GraphDay>) => (
      <GraphColumn
        {...{ hasPills, itemLayout, numColumns, range }}
        average={hasAverage ? item.prev?.amountValue : undefined}
        day={item}
      />
    ),
    [hasAverage, hasPills, numColumns, range],
  )
  return (
    <CalendarList
      {...props}
      axis={<Axis average={hasAverage ? dayz[scrollIndex]?.prev?.amountValue : undefined} axisInfo={axisInfo} />}
      background={<Grid axisInfo={axisInfo} />}
      days={dayz}
      renderItem={renderItem}
    />
  )
}
