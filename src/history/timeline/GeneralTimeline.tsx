import { useEffect, useEffectEvent, useState } from 'react'
import { Loaded, type Read, ReadFailure, useTrackHistoryLimit } from '~/component/model'
import { TimelineList } from '~/kit/calendar'
import { useWindowDimensions } from '~/platform/ui'
import { DayPanel } from './DayPanel'
import { toHistorySpan } from './dayz'
import { EmptyHistory } from './EmptyHistory'
import { TimelineCard } from './TimelineCard'
import { type TimelineProps, useTimeline } from './useTimeline'
import { type TrackDayz, useTrackDayz } from './useTrackDayz'

/** One profile's days, back to the family's oldest record. */
export function GeneralTimeline(props: TimelineProps) {
  const limit = useTrackHistoryLimit({ familyKey: props.child.familyKey })
  const span = toHistorySpan(limit.trackHistoryLimit?.beginDt, props.nowDt)
  const days = useTrackDayz(props.child, span)
  // drawing the week empty first takes longer than reading what fills it
  const week = useFirstWeek(days, props.scrollIndex.current)
  return <Loaded of={[limit, week]}>{() => <Days {...props} days={days} />}</Loaded>
}

/** Has the week read at which the list opens. Loaded once it has come or failed, and from then on, whichever profile follows. */
function useFirstWeek({ error, hasAny, isPartial, onShowDay, retry }: TrackDayz, first: number): Read {
  const ask = useEffectEvent(() => onShowDay({ first, last: first + 6 }, true))
  useEffect(() => ask(), [])
  const [isOver, setOver] = useState(false)
  if (!isOver && (hasAny || error)) setOver(true)
  return { error: null, isLoading: !isOver, loaded: isOver ? {} : null, isPartial, retry }
}

function Days({ days, ...props }: TimelineProps & { days: TrackDayz }) {
  const { child, matchTrackInfo, nightBeginEnd, nowDt, scrollIndex, trackTypeKeyz } = props
  const { trackDayz, onShowDay } = days
  const { width } = useWindowDimensions()
  const look = { matchTrackInfo, nightBeginEnd, nowDt }
  const first = () => Math.max(0, Math.min(scrollIndex.current, trackDayz.length - 7))
  const { list, offscreen, selectedIndex } = useTimeline(props, {
    trackDayz,
    onShowDay,
    openAt: first(),
    renderCard: () => <TimelineCard {...look} child={child} days={trackDayz.slice(first(), first() + 7)} />,
  })
  const selectedDay = trackDayz[selectedIndex]
  const isEmpty = trackDayz.every(({ trackInfoz }) => trackInfoz?.length === 0)
  return (
    <>
      {offscreen}
      <ReadFailure of={days} />
      {isEmpty ? (
        <EmptyHistory />
      ) : (
        <TimelineList {...look} {...list} axisNightBackground days={trackDayz} initialLayout={{ width }}>
          {selectedDay && (
            // a panel of its own for each day, which begins at its top
            <DayPanel {...{ child, matchTrackInfo, nowDt, trackTypeKeyz }} day={selectedDay} key={selectedDay.key} />
          )}
        </TimelineList>
      )}
    </>
  )
}
