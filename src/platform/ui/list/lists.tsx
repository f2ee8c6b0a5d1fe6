/*
 * Gives the toolkit's flat and section lists the scroll view of this folder by way of
 * `renderScrollComponent`. The list calls `renderScroll` with its scroll props, and that turns
 * `onRefresh` and `refreshing` into a `RefreshControl` for `ScrollView`. A caller's own
 * `renderScrollComponent` takes precedence, and then none of this applies.
 */
import type { Ref } from 'react'
import {
  FlatList as BaseFlatList,
  type FlatListProps as BaseFlatListProps,
  SectionList as BaseSectionList,
  type SectionListProps as BaseSectionListProps,
  type DefaultSectionT,
  type ScrollViewProps,
} from 'react-native'
import { RefreshControl } from './RefreshControl'
import { ScrollView } from './ScrollView'

export type FlatListRef<T = unknown> = BaseFlatList<T>
export interface FlatListProps<T> extends BaseFlatListProps<T> {
  ref?: Ref<FlatListRef<T>>
}

/** The toolkit's list in the scroll view of this folder, which knows when it came to rest, snaps and can be pulled. */
export function FlatList<T>(props: FlatListProps<T>) {
  return <BaseFlatList {...props} renderScrollComponent={props.renderScrollComponent ?? renderScroll} />
}

export type SectionListRef<T = unknown, S = DefaultSectionT> = BaseSectionList<T, S>
export interface SectionListProps<T, S = DefaultSectionT> extends BaseSectionListProps<T, S> {
  ref?: Ref<SectionListRef<T, S>>
}

export function SectionList<T, S = DefaultSectionT>(props: SectionListProps<T, S>) {
  return <BaseSectionList {...props} renderScrollComponent={props.renderScrollComponent ?? renderScroll} />
}

type ListScrollProps = ScrollViewProps & {
  onRefresh?: (() => void) | null
  refreshing?: boolean | null
  progressViewOffset?: number
}

function renderScroll({ onRefresh, refreshing, progressViewOffset, refreshControl, ...props }: ListScrollProps) {
  // A control given by the caller wins over `onRefresh`; with neither, the view can't be pulled.
  // The refresh props are taken out above, so they don't travel on to `ScrollView`.
  const control =
    refreshControl ??
    (onRefresh ? (
      <RefreshControl refreshing={Boolean(refreshing)} onRefresh={onRefresh} progressViewOffset={progressViewOffset} />
    ) : undefined)
  return <ScrollView {...props} refreshControl={control as ScrollViewProps['refreshControl']} />
}
