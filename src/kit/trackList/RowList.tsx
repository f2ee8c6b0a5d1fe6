import { type ReactNode, useCallback } from 'react'
import { Activity, MultiImage } from '~/component'
import { LongList, type LongListProps, View } from '~/platform/ui'
import type { GetImageProps } from '~/track/types'
import { Sep } from '~/ui/Sep'
import { Body } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'

export interface RowListProps<T> extends Omit<LongListProps<T>, 'data' | 'initialNumToRender' | 'renderItem'> {
  /** Absent while they load. */
  data: readonly T[] | null | undefined
  renderItem(row: { item: T }): ReactNode
  initialNumToRender?: number
  emptyLabel?: string
  /** The picture above `emptyLabel`. */
  emptyImage?: GetImageProps
  /** In the place of both, and of the sign that the rows load. */
  ListEmptyComponent?: ReactNode
  /** False: no line below the rows. */
  lined?: boolean
}

export const SCREENFUL = 14

/** Rows with a line below each, or the word that there are none. */
export function RowList<T extends { key: string }>({
  data,
  emptyImage,
  emptyLabel,
  initialNumToRender = SCREENFUL,
  lined = true,
  ListEmptyComponent = <NoRows getImageProps={emptyImage} label={emptyLabel} loaded={Boolean(data)} />,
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

interface NoRowsProps {
  getImageProps?: GetImageProps
  label: string | undefined
  loaded: boolean
}

/** In the place of the rows: that they load, or that there are none. */
export function NoRows({ getImageProps, label, loaded }: NoRowsProps) {
  const ui = useUi()
  if (!loaded) return <Activity accessibilityLabel="Loading" />
  return (
    <View style={empty} testID="emptyList">
      {getImageProps && <MultiImage imageProps={getImageProps(ui)} style={{ height: 50, width: 50 }} />}
      <Body center lineHeight={23}>
        {label}
      </Body>
    </View>
  )
}

const empty = { alignItems: 'center', gap: 16, paddingBottom: 32, paddingHorizontal: 40, paddingTop: 96 } as const
