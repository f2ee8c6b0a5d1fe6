import { TimelineList } from '~/kit/calendar'
import { SocialShareCardBody, SocialShareFrame } from '~/kit/share'
import { uiConfig } from '~/ui/uiConfig'
import { toCardTexts } from './cardTexts'
import type { TrackDay } from './dayz'
import type { TimelineProps } from './useTimeline'

type Props = Pick<TimelineProps, 'child' | 'matchTrackInfo' | 'nightBeginEnd' | 'nowDt'> & { days: readonly TrackDay[] }

/** The week in view, as a picture to share. */
export function TimelineCard({ child, ...timeline }: Props) {
  return (
    <SocialShareFrame>
      <SocialShareCardBody {...toCardTexts([child], timeline.days, timeline.nowDt)}>
        <TimelineList
          {...timeline}
          axisNightBackground
          columnMarginHorizontal={4}
          dayHeight={52}
          hideMonth
          hideToday
          interactive={false}
          style={cardCalendar}
          timeIndicator={false}
          trackFixedMinutes={36}
          trackMinMinutes={27}
        />
      </SocialShareCardBody>
    </SocialShareFrame>
  )
}

/** From edge to edge of the card, between two lines. */
export const cardCalendar = {
  borderBottomWidth: 1,
  borderColor: uiConfig.std.color.grayLight,
  borderTopWidth: 1,
  marginHorizontal: -12,
} as const
