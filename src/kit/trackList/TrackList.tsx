/*
 * Groups records into day sections and draws each section as a single item of `RowList`: a sticky
 * header followed by all of its rows. Whatever the caller leaves out falls back to the date header
 * and to `TrackListItem`. Loading and empty states are left to `RowList`, which tells them apart
 * by whether the sections are absent or merely none.
 */
import { Fragment, type ReactNode, useCallback, useMemo } from 'react'
import type { Track } from '~/commons/types'
import { SectionListHeader } from '~/component'
import { Box } from '~/platform/ui'
import { Sep } from '~/ui/Sep'
import { birthDate as fullDate } from '~/util/format'
import { type DaySection, sectionsHolding, toDaySectionz } from './daySections'
import { RowList, type RowListProps, SCREENFUL } from './RowList'
import { TrackListItem, type TrackListItemProps } from './TrackListItem'

type Day = DaySection<Track>

export interface TrackListProps
  extends Pick<RowListProps<Day>, 'emptyImage' | 'emptyLabel' | 'ListFooterComponent' | 'style'>,
    Pick<TrackListItemProps, 'familyKey' | 'nowDt' | 'onPressPhoto' | 'tagBase'> {
  /** In the order shown; absent while they load. */
  trackz: readonly Track[] | null | undefined
  /**
   * Reaches only the usual rows, as does `onPressPhoto`: with a `renderItem`, the caller's own row
   * has to handle presses.
   */
  onPressItem?: (track: Track) => void
  /** `index` counts within the day. */
  renderItem?(row: { item: Track; index: number; section: Day }): ReactNode
  renderSectionHeader?(header: { section: Day }): ReactNode
}

/** Records by day, each day under its date, which stays in view. */
export function TrackList({
  emptyLabel = 'No activity',
  familyKey,
  nowDt,
  onPressItem,
  onPressPhoto,
  renderItem,
  renderSectionHeader = renderDate,
  tagBase,
  trackz,
  ...props
}: TrackListProps) {
  // Null passes through ungrouped, so that `RowList` shows loading and not the empty label.
  // Grouping runs again only for a new array, so records pushed into the same one would not
  // appear.
  const sectionz = useMemo(() => trackz && toDaySectionz(trackz), [trackz])
  const renderDay = useCallback(
    ({ item: section }: { item: Day }) => (
      <>
        <Box style={sticky}>{renderSectionHeader({ section })}</Box>
        {section.data.map((item, index) => (
          <Fragment key={item.key}>
            {renderItem ? (
              renderItem({ item, index, section })
            ) : (
              <TrackListItem {...{ familyKey, nowDt, onPressPhoto, tagBase }} onPress={onPressItem} track={item} />
            )}
            <Sep />
          </Fragment>
        ))}
      </>
    ),
    [familyKey, nowDt, onPressItem, onPressPhoto, renderItem, renderSectionHeader, tagBase],
  )
  // The list's items are days, so the first screenful is turned into a number of sections: with
  // days of 5 and 10 records, 6 and then 17 lines are held, which passes 14 at the second day.
  // `lined` is off because `renderDay` draws its own separators.
  return (
    <RowList
      {...props}
      data={sectionz}
      emptyLabel={emptyLabel}
      initialNumToRender={sectionsHolding(sectionz ?? [], SCREENFUL)}
      lined={false}
      renderItem={renderDay}
    />
  )
}

/**
 * Defined outside the component so that the default header is the same function on each render;
 * otherwise `renderDay` would change every time.
 */
const renderDate = ({ section }: { section: Day }) => (
  <SectionListHeader label={fullDate(section.date)} style={heading} />
)

const sticky = { position: 'sticky', top: 0, zIndex: 1 } as const
const heading = { fontSize: 16, paddingVertical: 12 } as const
