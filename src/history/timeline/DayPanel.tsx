import { useMemo } from 'react'
import { SectionListHeader } from '~/component'
import { DaySummary } from '~/kit/detail'
import { RowList, TrackListItem, useTrackLinks } from '~/kit/trackList'
import { Sep } from '~/ui/Sep'
import { type TrackDay, toPeriod } from './dayz'
import type { TimelineProps } from './useTimeline'

type Props = Pick<TimelineProps, 'child' | 'matchTrackInfo' | 'nowDt' | 'trackTypeKeyz'> & { day: TrackDay }

/** The selected day: its sums, then each of its records. */
export function DayPanel({ child, day, matchTrackInfo, nowDt, trackTypeKeyz }: Props) {
  const { familyKey } = child
  const { openEditor, openPhoto } = useTrackLinks({ childKey: child.key, familyKey })
  const period = useMemo(() => toPeriod(day, matchTrackInfo), [day, matchTrackInfo])
  return (
    <RowList
      ListEmptyComponent={null}
      ListHeaderComponent={
        <>
          <DaySummary {...period} nowDt={nowDt} trackTypeKeyz={trackTypeKeyz} />
          {Boolean(period.trackz?.length) && (
            <>
              <SectionListHeader label="Timeline" style={{ marginTop: 40 }} />
              <Sep />
            </>
          )}
        </>
      }
      data={period.trackz}
      // the sums fill the screen
      initialNumToRender={4}
      renderItem={({ item }) => (
        <TrackListItem
          {...{ familyKey, nowDt }}
          onPress={openEditor}
          onPressPhoto={openPhoto}
          tagBase="history"
          track={item}
        />
      )}
      testID="dayPanel"
    />
  )
}
