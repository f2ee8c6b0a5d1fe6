import { useCallback, useMemo } from 'react'
import type { Track } from '~/commons/types'
import { SectionListHeader } from '~/component'
import { SafeAreaSectionList, type SectionListProps, type SectionListRenderItem } from '~/platform/ui'
import { Sep } from '~/ui/Sep'
import { useUi } from '~/ui/uiConfig'
import { birthDate as fullDate } from '~/util/format'
import { type DaySection, toDaySectionz } from './daySections'
import { listDefaults, NoRows, RowSep } from './listDefaults'
import { TrackListItem, type TrackListItemProps } from './TrackListItem'

type Day = DaySection<Track>

export interface TrackListProps
  extends Omit<SectionListProps<Track, Day>, 'sections'>,
    Pick<TrackListItemProps, 'familyKey' | 'nowDt' | 'onPressPhoto' | 'tagBase'> {
  /** In the order shown; absent while they load. */
  trackz: readonly Track[] | null | undefined
  onPressItem?: (track: Track) => void
  emptyLabel?: string
}

/** Records by day, each day under its date, which stays in view. */
export function TrackList({
  emptyLabel = 'No activity',
  familyKey,
  nowDt,
  onPressItem,
  onPressPhoto,
  style,
  tagBase,
  trackz,
  ...props
}: TrackListProps) {
  const { color } = useUi()
  const sections = useMemo(() => toDaySectionz(trackz ?? []), [trackz])
  const renderItem = useCallback<SectionListRenderItem<Track, Day>>(
    ({ item }) => <TrackListItem {...{ familyKey, nowDt, onPressPhoto, tagBase }} onPress={onPressItem} track={item} />,
    [familyKey, nowDt, onPressItem, onPressPhoto, tagBase],
  )
  return (
    <SafeAreaSectionList<Track, Day>
      {...listDefaults}
      ItemSeparatorComponent={RowSep}
      ListEmptyComponent={<NoRows label={emptyLabel} loaded={Boolean(trackz)} />}
      renderSectionHeader={renderDate}
      SectionSeparatorComponent={BelowLastRow}
      stickySectionHeadersEnabled
      {...props}
      renderItem={props.renderItem ?? renderItem}
      sections={sections}
      style={[{ backgroundColor: color.warmNeutral }, style]}
    />
  )
}

const renderDate = ({ section }: { section: Day }) => (
  <SectionListHeader label={fullDate(section.date)} style={heading} />
)
const BelowLastRow = ({ leadingItem }: { leadingItem?: Track }) => (leadingItem ? <Sep /> : null)

const heading = { fontSize: 16, paddingVertical: 12 } as const
