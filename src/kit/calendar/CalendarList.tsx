import { type ReactNode, type Ref, useImperativeHandle, useRef, useState } from 'react'
import { Caret } from '~/component'
import { type StyleProp, StyleSheet, View, type ViewStyle } from '~/platform/ui'
import { TouchableView } from '~/ui/touchable'
import { uiStyle, useUi } from '~/ui/uiConfig'
import { toDayIndex } from '~/util/date'
import { format } from '~/util/format'
import { type CalendarColumn, type CalendarDay, CalendarItem, type ColumnLook, Dimming } from './CalendarItem'
import type { ColumnRange } from './columns'
import { DayHeaderSize } from './DayHeader'
import { FitColumnsList, type FitColumnsListRef, type ScrollToIndex } from './FitColumnsList'

export const yAxisWidth = 36
/** On a phone that is turned on its side a day would be squeezed beyond reading: whatever holds a calendar scrolls instead. */
const LEAST_BODY = 300

/** Positions in `days`: `first` is the newest in view. */
export interface VisibleDays extends ColumnRange {
  /** Told in advance by `scrollToIndex` or `scrollToToday`. The list's own report follows as it moves. */
  triggeredUnnaturally?: boolean
}
export interface CalendarListRef {
  scrollToIndex(to: ScrollToIndex): void
  scrollToToday(): void
}

export interface CalendarListProps<D> extends ColumnLook<D> {
  /** Newest first. */
  days: readonly D[] | null | undefined
  nowDt: Date
  /** Of a page; 7 by default. With another number the days open anew, at `initialScrollIndex`. */
  numColumns?: number
  selectedKey?: string | null
  /** Without it no day can be pressed. */
  onChangeSelectedKey?(key: string | null): void
  /** Fills the area behind all columns, and stands still while they move. */
  background?: ReactNode
  /** Fills the column at the left, below the headers. */
  axis?: ReactNode
  /** The room for the whole calendar, until it is measured. */
  initialLayout?: { width: number }
  initialScrollIndex?: number
  snapMultiple?: boolean
  onViewableItemsChanged?(visible: VisibleDays): void
  onMomentumScrollEnd?(visible: VisibleDays): void
  style?: StyleProp<ViewStyle>
  /** Lies over everything below the headers; presses beside it reach the columns. */
  children?: ReactNode
  ref?: Ref<CalendarListRef>
}

export function CalendarList<D extends CalendarDay>({
  days,
  nowDt,
  numColumns = 7,
  selectedKey,
  onChangeSelectedKey,
  background,
  axis,
  initialLayout,
  initialScrollIndex,
  snapMultiple,
  onViewableItemsChanged,
  onMomentumScrollEnd,
  style,
  children,
  ref,
  ...look
}: CalendarListProps<D>) {
  const { color } = useUi()
  const list = useRef<FitColumnsListRef>(null)
  const monthHeight = look.hideMonth ? 0 : DayHeaderSize.monthHeight
  const headerHeight = monthHeight + (look.dayHeight ?? DayHeaderSize.dayHeight)
  const count = days?.length ?? 0
  const dimmed = look.selectHeaderOnly === false && Boolean(selectedKey)

  // no state follows the columns in view: it would draw the whole calendar again for each one that passes
  const oldestInView = useRef(0)
  const opening = { newest: initialScrollIndex ?? 0, numColumns }
  const [atRest, setAtRest] = useState(opening)
  if (atRest.numColumns !== numColumns) setAtRest(opening)
  const oldestAtRest = Math.min(atRest.newest + numColumns, count) - 1

  const onVisible = (visible: ColumnRange) => {
    const [newest, oldest] = [days?.[visible.first], days?.[visible.last]]
    if (selectedKey && newest && oldest && (selectedKey > newest.key || selectedKey < oldest.key))
      onChangeSelectedKey?.(null)
    oldestInView.current = visible.last
    onViewableItemsChanged?.(visible)
  }
  const onRest = (visible: VisibleDays) => {
    if (visible.first !== atRest.newest) setAtRest({ newest: visible.first, numColumns })
    onMomentumScrollEnd?.(visible)
  }
  const scrollToIndex = (to: ScrollToIndex) => {
    const range = list.current?.scrollToIndex(to)
    if (!range) return
    const visible = { ...range, triggeredUnnaturally: true }
    onViewableItemsChanged?.(visible)
    onRest(visible)
  }
  useImperativeHandle(ref, () => ({ scrollToIndex, scrollToToday: () => scrollToIndex({ index: 0 }) }))

  const shared = {
    ...look,
    todayIndex: toDayIndex(nowDt),
    thisYear: format(nowDt, 'yy'),
    onSelect: onChangeSelectedKey,
  }
  const renderColumn = (column: CalendarColumn<D>) => (
    <CalendarItem
      {...shared}
      {...column}
      selected={column.item.key === selectedKey}
      dimmed={dimmed}
      showMonth={column.index === oldestAtRest}
    />
  )

  return (
    <View
      style={[
        styles.calendar,
        // what lies over the hours scrolls by itself
        { backgroundColor: color.whiteSurface, minHeight: children ? 0 : headerHeight + LEAST_BODY },
        style,
      ]}
    >
      <View style={[styles.headerSpace, { height: headerHeight, borderColor: color.grayLight }]} />
      <View style={[uiStyle.absoluteFill, { top: headerHeight, left: yAxisWidth }]}>{background}</View>
      <View style={{ width: yAxisWidth, paddingTop: headerHeight }}>
        {oldestAtRest < count - 1 && (
          <TouchableView
            accessibilityLabel="Previous"
            tagClick={look.tagBase && `scrollBack_${look.tagBase}`}
            onPress={() => scrollToIndex({ index: oldestInView.current + numColumns, viewPosition: 1 })}
            style={[styles.previous, { paddingTop: monthHeight, height: headerHeight }]}
          >
            <Caret to="left" color={color.kuviBlueWhite} />
          </TouchableView>
        )}
        <View style={styles.fill}>
          {axis}
          {look.selectHeaderOnly === false && <Dimming shown={dimmed} animated={look.interactive} />}
          {selectedKey && onChangeSelectedKey && (
            <TouchableView
              accessibilityLabel="Show all days"
              onPress={() => onChangeSelectedKey(null)}
              style={uiStyle.absoluteFill}
            />
          )}
        </View>
      </View>
      {days && (
        <FitColumnsList
          key={numColumns}
          ref={list}
          inverted
          data={days}
          keyExtractor={keyOf}
          renderItem={renderColumn}
          initialLayout={initialLayout && { width: initialLayout.width - yAxisWidth }}
          {...{ numColumns, initialScrollIndex, snapMultiple }}
          onViewableItemsChanged={onVisible}
          onMomentumScrollEnd={onRest}
          accessibilityLabel="Days"
          style={styles.fill}
        />
      )}
      {children && <View style={[styles.overlay, { top: headerHeight }]}>{children}</View>}
    </View>
  )
}

const keyOf = (day: CalendarDay) => day.key

const styles = StyleSheet.create({
  calendar: { flex: 1, flexDirection: 'row' },
  headerSpace: { position: 'absolute', top: 0, left: 0, right: 0, borderBottomWidth: 1 },
  previous: {
    position: 'absolute',
    top: 0,
    left: 0,
    width: yAxisWidth,
    alignItems: 'center',
    justifyContent: 'center',
  },
  fill: { flex: 1 },
  overlay: { ...uiStyle.absoluteFill, pointerEvents: 'box-none' },
})
