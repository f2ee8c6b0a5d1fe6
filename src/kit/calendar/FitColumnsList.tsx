import {
  memo,
  type ReactNode,
  type Ref,
  useDeferredValue,
  useEffect,
  useEffectEvent,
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

/** A strip of columns of which `numColumns` fill its width exactly. Only those in view and a page to either side exist. */
export function FitColumnsList<T>({ data, keyExtractor, renderItem, numColumns = 1, inverted, ...props }: Props<T>) {
  const frame = useRef<View>(null)
  const strip = useRef<StripRef>(null)
  const count = data.length

  const [width, setWidth] = useState(props.initialLayout?.width)
  // a hidden list has no width, and keeps the one it had
  const measureWidth = () => setWidth((known) => measure(frame)?.width ?? known)
  useLayoutEffect(measureWidth, [])
  const columns = useMemo(() => new Columns(numColumns, width), [numColumns, width])
  const snapOffsets = useMemo(
    () => columns.snapOffsets(count, Boolean(props.snapMultiple)),
    [columns, count, props.snapMultiple],
  )

  const [visible, setVisible] = useState(() =>
    columns.visibleAt(columns.offsetToShow(props.initialScrollIndex ?? 0, 0, count), count),
  )
  const offset = useRef(0)
  const onScroll = (to: number) => {
    offset.current = to
    const next = columns.visibleAt(to, count)
    setVisible((known) => (known.first === next.first && known.last === next.last ? known : next))
  }
  const scrollToIndex = ({ index, animated = true, viewPosition = 0 }: ScrollToIndex) => {
    const to = columns.offsetToShow(index, viewPosition, count)
    strip.current?.scrollTo(to, animated)
    if (!animated) onScroll(to)
    return columns.visibleAt(to, count)
  }
  useImperativeHandle(props.ref, () => ({ scrollToIndex }))
  // biome-ignore lint/correctness/useExhaustiveDependencies: the same columns stay in view when their width changes
  useLayoutEffect(() => void scrollToIndex({ index: visible.first, animated: false }), [columns])
  // without scrolling, which would stop a swipe each time that older days arrive
  // biome-ignore lint/correctness/useExhaustiveDependencies: another number of items may end within the view
  useLayoutEffect(() => onScroll(Math.min(offset.current, columns.offsetToShow(count, 0, count))), [count])

  const [firstKey, lastKey] = [data[visible.first], data[visible.last]].map((item) =>
    item === undefined ? undefined : keyExtractor(item),
  )
  const report = useEffectEvent(() => props.onViewableItemsChanged?.(visible))
  useEffect(() => {
    if (firstKey !== undefined && lastKey !== undefined) report()
  }, [firstKey, lastKey])

  // what is in view is drawn at once, the pages beside it when there is time
  const around = useDeferredValue<ColumnRange | null>(visible, null)
  const isNear = around && around.first <= visible.last + numColumns && around.last >= visible.first - numColumns
  const from = Math.max(0, isNear ? Math.min(around.first - numColumns, visible.first) : visible.first)
  const to = isNear ? Math.max(around.last + numColumns, visible.last) : visible.last

  return (
    <View ref={frame} style={props.style} onLayout={measureWidth}>
      <Strip
        ref={strip}
        width={columns.offsetOf(count)}
        inverted={inverted}
        snapToOffsets={snapOffsets}
        onScroll={onScroll}
        onRest={() => props.onMomentumScrollEnd?.(columns.visibleAt(offset.current, count))}
        accessibilityLabel={props.accessibilityLabel}
      >
        {data.slice(from, to + 1).map((item, at) => (
          <FitColumnsItem key={keyExtractor(item)} index={from + at} {...{ item, columns, inverted, renderItem }} />
        ))}
      </Strip>
    </View>
  )
}

type ItemProps<T> = Pick<Props<T>, 'inverted' | 'renderItem'> & { item: T; index: number; columns: Columns }

function Column<T>({ item, index, columns, inverted, renderItem }: ItemProps<T>) {
  const itemLayout = columns.layoutOf(index)
  const place = { [inverted ? 'right' : 'left']: columns.offsetOf(index), width: itemLayout.width }
  return <Box style={{ top: 0, bottom: 0, ...place }}>{renderItem({ item, index, itemLayout })}</Box>
}
const FitColumnsItem = memo(Column) as typeof Column
