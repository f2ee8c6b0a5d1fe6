import { type CalendarHeaderInfo, TimelineList, type TimelineListProps, type VisibleDays } from '~/kit/calendar'
import { Title } from '~/ui/text'
import { scr } from '~/ui/uiConfig'
import type { TrendGraph } from '../sum/types'
import { GraphList } from './GraphList'

type Passed =
  | 'columnMarginHorizontal'
  | 'dayHeight'
  | 'hideMonth'
  | 'hideToday'
  | 'initialLayout'
  | 'interactive'
  | 'nightBeginEnd'
  | 'nowDt'
  | 'onChangeSelectedKey'
  | 'selectedKey'
  | 'style'
  | 'timeIndicator'
  | 'timeIndicatorAllColumns'
  | 'trackFixedMinutes'
  | 'trackMinMinutes'

export interface GraphAndCalendarListProps extends Pick<TimelineListProps, Passed> {
  graphInfo: TrendGraph
  dayCount: number
  viewType: 'CALENDAR' | 'GRAPH'
  /** 0 for the current period, `dayCount` for the previous one. */
  scrollIndex?: number
  onChangeScrollIndex?(scrollIndex: number): void
  tagBase?: string
}

/**
 * The days of a trend, a period a page; today and yesterday share one. Only the view that shows is drawn, and it opens on the
 * page where the other one was left.
 */
export function GraphAndCalendarList({
  columnMarginHorizontal,
  dayCount,
  graphInfo,
  nightBeginEnd,
  onChangeScrollIndex,
  scrollIndex = 0,
  tagBase,
  timeIndicator,
  timeIndicatorAllColumns,
  trackFixedMinutes = scr(27, 36),
  trackMinMinutes = scr(27, 36),
  viewType,
  ...props
}: GraphAndCalendarListProps) {
  const shared = {
    hideMonth: dayCount === 1,
    initialScrollIndex: scrollIndex,
    numColumns: Math.max(2, dayCount),
    onMomentumScrollEnd({ first }: VisibleDays) {
      const pageStart = Math.trunc(first / dayCount) * dayCount
      if (pageStart !== scrollIndex) onChangeScrollIndex?.(pageStart)
    },
    renderItemHeader: dayCount === 1 ? renderTodayOrYesterday : undefined,
    selectHeaderOnly: false,
    snapMultiple: true,
    ...props,
  }
  return viewType === 'GRAPH' ? (
    <GraphList {...shared} {...{ graphInfo, scrollIndex }} tagBase={tagBase && `graph_${tagBase}`} />
  ) : (
    <TimelineList
      {...shared}
      {...{
        columnMarginHorizontal,
        nightBeginEnd,
        timeIndicator,
        timeIndicatorAllColumns,
        trackFixedMinutes,
        trackMinMinutes,
      }}
      days={graphInfo.dayz}
      tagBase={tagBase && `calendar_${tagBase}`}
    />
  )
}

const renderTodayOrYesterday = ({ textColorKey, today }: CalendarHeaderInfo) => (
  <Title color={textColorKey} maxFontSizeMultiplier={1.4}>
    {today ? 'Today' : 'Yesterday'}
  </Title>
)
