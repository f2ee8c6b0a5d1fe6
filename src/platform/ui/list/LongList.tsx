import { memo, type ReactNode, useMemo } from 'react'
import { SafeAreaScrollView } from '../safeArea'
import type { ScrollViewProps } from './ScrollView'
import { useDrawnRows } from './useDrawnRows'

export interface LongListProps<T> extends Pick<ScrollViewProps, 'contentContainerStyle' | 'style' | 'testID'> {
  data: readonly T[]
  /** A row is drawn again when this function or its item is another. What reaches beyond its edges is cut off. */
  renderItem(item: T): ReactNode
  /** About a screenful. */
  initialNumToRender: number
  ListHeaderComponent?: ReactNode
  ListFooterComponent?: ReactNode
}

/**
 * Rows of any height on a screen with a header. Only those near the sight exist, and the list ends with the last that was ever drawn,
 * so that a flick onwards never runs into blank space. The toolkit's list goes through all its rows for every few that it adds.
 */
export function LongList<T extends { key: string }>({
  data,
  initialNumToRender,
  ListFooterComponent,
  ListHeaderComponent,
  renderItem,
  ...props
}: LongListProps<T>) {
  const keyz = useMemo(() => data.map(({ key }) => key), [data])
  const { above, below, drawn, hasEnd, measure, rows, scrollView } = useDrawnRows(keyz, initialNumToRender)
  return (
    <SafeAreaScrollView {...props} {...scrollView} safeAreaInset={belowHeader}>
      {ListHeaderComponent}
      <div ref={rows} className="ui-rows">
        <div style={{ height: above }} />
        {data.slice(drawn.begin, drawn.end).map((item) => (
          <Row key={item.key} {...{ item, measure, renderItem }} />
        ))}
        <div style={{ height: below }} />
      </div>
      {hasEnd && ListFooterComponent}
    </SafeAreaScrollView>
  )
}

const belowHeader = { top: 'skip' } as const

type RowProps<T> = Pick<LongListProps<T>, 'renderItem'> & { item: T; measure(row: HTMLDivElement): () => void }

function MeasuredRow<T extends { key: string }>({ item, measure, renderItem }: RowProps<T>) {
  return (
    <div ref={measure} data-row={item.key}>
      {renderItem(item)}
    </div>
  )
}
const Row = memo(MeasuredRow) as typeof MeasuredRow
