import { Loaded, ReadFailure, useTrackHistoryLimit } from '~/component/model'
import { TimelineList } from '~/kit/calendar'
import { DayPanel } from './DayPanel'
import { type DaySpan, toHistorySpan } from './dayz'
import { EmptyHistory } from './EmptyHistory'
import { TimelineCard } from './TimelineCard'
import { type TimelineProps, useTimeline } from './useTimeline'
import { useTrackDayz } from './useTrackDayz'

/** One profile's days, back to the family's oldest record. */
export function GeneralTimeline(props: TimelineProps) {
  const limit = useTrackHistoryLimit({ familyKey: props.child.familyKey })
  return (
    <Loaded of={[limit]}>
      {({ trackHistoryLimit }) => <Days {...props} span={toHistorySpan(trackHistoryLimit?.beginDt, props.nowDt)} />}
    </Loaded>
  )
}

function Days({ span, ...props }: TimelineProps & { span: DaySpan }) {
  const { child, matchTrackInfo, nightBeginEnd, nowDt, scrollIndex, trackTypeKeyz } = props
  const { trackDayz, onShowDay, ...read } = useTrackDayz(child, span)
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
      <ReadFailure of={read} />
      {isEmpty ? (
        <EmptyHistory />
      ) : (
        <TimelineList {...look} {...list} axisNightBackground days={trackDayz}>
          {selectedDay && (
            // a panel of its own for each day, which begins at its top
            <DayPanel {...{ child, matchTrackInfo, nowDt, trackTypeKeyz }} day={selectedDay} key={selectedDay.key} />
          )}
        </TimelineList>
      )}
    </>
  )
}
