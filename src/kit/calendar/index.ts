/**
 * Days side by side, the newest at the right.
 *
 * - `CalendarList` owns headers, paging, month labels, the "Previous" caret and the look of the selection. The caller owns
 *   `days` (newest first) and `selectedKey`, and fills the slots: `renderItem` (a column's body), `renderItemHeader`,
 *   `background` (one layer behind all columns) and `axis`. Keep the render functions stable: a new one redraws every column.
 * - `TimelineList` is a `CalendarList` whose columns show 24 hours of pills, from each day's `trackInfoz`.
 * - `FitColumnsList` with `DayHeader` makes any other strip of equal columns, e.g. of weeks.
 *
 *     <CalendarList days={dayz} nowDt={nowDt} snapMultiple selectHeaderOnly={false} ref={list}
 *       renderItem={renderBar} background={<Grid />} axis={<Axis />}
 *       selectedKey={key} onChangeSelectedKey={setKey} onMomentumScrollEnd={({ first }) => setPage(first)} />
 */

export type { CalendarColumn, CalendarHeaderInfo } from './CalendarItem'
export {
  CalendarList,
  type CalendarListProps,
  type CalendarListRef,
  type VisibleDays,
  yAxisWidth,
} from './CalendarList'
export { ComboPill } from './ComboPill'
export type { ColumnRange, ItemLayout } from './columns'
export { DayHeader, DayHeaderSize } from './DayHeader'
export { getInfoByDayIndex, toKey } from './dayInfo'
export { FitColumnsList, type FitColumnsListRef } from './FitColumnsList'
export { TimeIndicator } from './TimeIndicator'
export { TimelineItem } from './TimelineItem'
export { TimelineList, type TimelineListProps } from './TimelineList'
