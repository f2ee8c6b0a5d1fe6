import { type ReactNode, useCallback } from 'react'
import { Activity } from '~/component'
import { LongList, type LongListProps } from '~/platform/ui'
import { Sep } from '~/ui/Sep'
import { Caption } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'

export interface RowListProps<T> extends Omit<LongListProps<T>, 'data' | 'initialNumToRender' | 'renderItem'> {
  /** Absent while they load. */
  data: readonly T[] | null | undefined
  renderItem(row: { item: T }): ReactNode
  initialNumToRender?: number
  emptyLabel?: string
  /** In the place of `emptyLabel`, and of the sign that the rows load. */
  ListEmptyComponent?: ReactNode
  /** False: no line below the rows. */
  lined?: boolean
}

export const SCREENFUL = 14

/** Rows with a line below each, or the word that there are none. */
export function RowList<T extends { key: string }>({
  data,
  emptyLabel,
  initialNumToRender = SCREENFUL,
  lined = true,
  ListEmptyComponent = <NoRows label={emptyLabel} loaded={Boolean(data)} />,
  ListFooterComponent,
  renderItem,
  style,
  ...props
}: RowListProps<T>) {
  const { color } = useUi()
  const renderRow = useCallback(
    (item: T) => (
      <>
        {renderItem({ item })}
        {lined && <Sep />}
      </>
    ),
    [lined, renderItem],
  )
  return (
    <LongList
      {...props}
      data={data ?? none}
      initialNumToRender={initialNumToRender}
      ListFooterComponent={data?.length ? ListFooterComponent : ListEmptyComponent}
      renderItem={renderRow}
      style={[{ backgroundColor: color.warmNeutral }, style]}
    />
  )
}

const none: never[] = []

/** In the place of the rows: that they load, or that there are none. */
export function NoRows({ label, loaded }: { label: string | undefined; loaded: boolean }) {
  if (!loaded) return <Activity accessibilityLabel="Loading" />
  return (
    <Caption center style={{ marginHorizontal: 16, marginVertical: 32 }} testID="emptyList">
      {label}
    </Caption>
  )
}
