import {
  memo,
  type ReactNode,
  type Ref,
  startTransition,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react'
import { Box, measure, Strip, type StripRef, type StyleProp, View, type ViewStyle } from '~/platform/ui'
import { type ColumnRange, Columns, type ItemLayout } from './columns'

export interface ScrollToIndex {
  index: number
  /** True unless said otherwise. */
  animated?: boolean
  /** 0 shows the column at the edge where the list begins, 0.5 in the middle, 1 at the other edge. */
  viewPosition?: number
}
export interface FitColumnsListRef {
  /** Gives the columns that will be in view. */
  scrollToIndex(to: ScrollToIndex): ColumnRange
}

interface Props<T> {
  data: readonly T[]
  keyExtractor(item: T): string
  /** A column is drawn again when this function or its item is another. */
  renderItem(column: { item: T; index: number; itemLayout: ItemLayout }): ReactNode
  numColumns?: number
  /** The first item stands at the right edge. */
  inverted?: boolean
  /** The room that is expected, until it is measured. */
  initialLayout?: { width: number }
  /** The first column in view when the list appears. */
  initialScrollIndex?: number
  /** Comes to rest only where a page begins. */
  snapMultiple?: boolean
  /** At first, and whenever other items are in view. */
  onViewableItemsChanged?(visible: ColumnRange): void
  onMomentumScrollEnd?(visible: ColumnRange): void
  accessibilityLabel?: string
  /** Must give the list its height. */
  style?: StyleProp<ViewStyle>
  ref?: Ref<FitColumnsListRef>
}

const PAGES_AHEAD = 2

/** A strip of columns of which `numColumns` fill its width exactly. Only those in view and two pages to either side exist. */
export function FitColumnsList<T>({ data, keyExtractor, renderItem, numColumns = 1, inverted, ...props }: Props<T>) {
  const frame = useRef<View>(null)
  const strip = useRef<StripRef>(null)
  const count = data.length

  const [width, setWidth] = useState(props.initialLayout?.width)
  // a hidden list has no width, and keeps the one it had
  const measureWidth = () => setWidth((known) => measure(frame)?.width ?? known ?? 0)
  useLayoutEffect(measureWidth, [])
  const columns = useMemo(() => new Columns(numColumns, width), [numColumns, width])
  const snapOffsets = useMemo(
    () => columns.snapOffsets(count, Boolean(props.snapMultiple)),
    [columns, count, props.snapMultiple],
  )

  // at first only what is in view
  const [drawn, setDrawn] = useState(() =>
    columns.visibleAt(columns.offsetToShow(props.initialScrollIndex ?? 0, 0, count), count),
  )
  // a ref and not a state: it changes with every frame of a swipe, and React would go through the whole screen each time
  const visible = useRef(drawn)
  const offset = useRef(0)

  const around = (more: number) => ({
    first: Math.max(0, visible.current.first - more),
    last: Math.min(count - 1, visible.current.last + more),
  })
  const isDrawn = ({ first, last }: ColumnRange) => first >= drawn.first && last <= drawn.last
  const drawAhead = () => {
    const wanted = around(PAGES_AHEAD * numColumns)
    if (!isDrawn(wanted)) setDrawn(wanted)
  }
  const show = (range: ColumnRange) => {
    visible.current = range
    // any drawing costs a slow phone a frame, so a swipe runs over what was drawn at rest, for as long as that lasts
    if (!isDrawn(range)) setDrawn(around(1))
    if (!isDrawn(around(Math.ceil(numColumns / 2)))) startTransition(drawAhead)
    if (count > 0) props.onViewableItemsChanged?.(range)
  }
  const onRest = () => {
    // in one go: in slices it would last into the next swipe
    drawAhead()
    props.onMomentumScrollEnd?.(columns.visibleAt(offset.current, count))
  }
  const onScroll = (to: number) => {
    offset.current = to
    const range = columns.visibleAt(to, count)
    if (range.first !== visible.current.first || range.last !== visible.current.last) show(range)
  }
  // once the room is another, a running glide overshoots by the difference, and its offsets say nothing about these columns
  const onStripScroll = (to: number) => (measure(frame)?.width === width ? onScroll(to) : measureWidth())
  const scrollToIndex = ({ index, animated = true, viewPosition = 0 }: ScrollToIndex) => {
    const to = columns.offsetToShow(index, viewPosition, count)
    strip.current?.scrollTo(to, animated)
    if (!animated) onScroll(to)
    return columns.visibleAt(to, count)
  }
  useImperativeHandle(props.ref, () => ({ scrollToIndex }))

  const laidOut = useRef(columns)
  // biome-ignore lint/correctness/useExhaustiveDependencies: when the width changes, it keeps the columns in view, or those it is heading for
  useLayoutEffect(() => {
    const heading = strip.current?.heading() ?? null
    const { first } = heading === null ? visible.current : laidOut.current.visibleAt(heading, count)
    laidOut.current = columns
    scrollToIndex({ index: first, animated: false })
  }, [columns])
  // without scrolling, which would stop a swipe each time that older days arrive
  const firstKey = data[0] === undefined ? undefined : keyExtractor(data[0])
  // biome-ignore lint/correctness/useExhaustiveDependencies: with other data, other items may be in view
  useEffect(
    () => show(columns.visibleAt(Math.min(offset.current, columns.offsetToShow(count, 0, count)), count)),
    [count, firstKey],
  )

  return (
    <View ref={frame} style={props.style} onLayout={measureWidth}>
      <Strip
        ref={strip}
        width={columns.offsetOf(count)}
        inverted={inverted}
        snapToOffsets={snapOffsets}
        onScroll={onStripScroll}
        onRest={onRest}
        accessibilityLabel={props.accessibilityLabel}
      >
        {/* not before the room is measured, or each column would be drawn and laid out twice */}
        {width !== undefined &&
          data
            .slice(drawn.first, drawn.last + 1)
            .map((item, at) => (
              <FitColumnsItem
                key={keyExtractor(item)}
                index={drawn.first + at}
                {...{ item, columns, inverted, renderItem }}
              />
            ))}
      </Strip>
    </View>
  )
}

type ItemProps<T> = Pick<Props<T>, 'inverted' | 'renderItem'> & { item: T; index: number; columns: Columns }

function Column<T>({ item, index, columns, inverted, renderItem }: ItemProps<T>) {
  const itemLayout = columns.layoutOf(index)
  const place = { [inverted ? 'right' : 'left']: columns.offsetOf(index), width: itemLayout.width }
  return (
    <Box style={{ top: 0, bottom: 0, contain: 'layout size', ...place }}>{renderItem({ item, index, itemLayout })}</Box>
  )
}
const FitColumnsItem = memo(Column) as typeof Column
