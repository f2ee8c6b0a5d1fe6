import { type FlatListProps, SafeAreaFlatList } from '~/platform/ui'
import { useUi } from '~/ui/uiConfig'
import { listDefaults, NoRows, RowSep } from './listDefaults'

export interface RowListProps<T> extends Omit<FlatListProps<T>, 'data'> {
  /** Absent while they load. */
  data: readonly T[] | null | undefined
  emptyLabel?: string
}

/** Rows with a line below each, or the word that there are none. */
export function RowList<T extends { key: string }>({ data, emptyLabel, style, ...props }: RowListProps<T>) {
  const { color } = useUi()
  return (
    <SafeAreaFlatList<T>
      {...listDefaults}
      ItemSeparatorComponent={RowSep}
      ListEmptyComponent={<NoRows label={emptyLabel} loaded={Boolean(data)} />}
      ListFooterComponent={data?.length ? RowSep : null}
      {...props}
      data={data}
      style={[{ backgroundColor: color.warmNeutral }, style]}
    />
  )
}
