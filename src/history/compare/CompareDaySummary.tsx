import { Fragment } from 'react'
import { Activity } from '~/component'
import { sortTrackTypeKeyz } from '~/kit/detail'
import { SummaryCount, SummaryFrame, SummaryItems, toDaySections } from '~/kit/detail/DaySummary'
import { ScrollView, View } from '~/platform/ui'
import { TrackType, type TrackTypeItem } from '~/track/TrackType'
import type { SummaryItemz } from '~/track/types'
import { Row } from '~/ui/Row'
import { Sep } from '~/ui/Sep'
import { Body, EmptyText, Title } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'
import { type TrackDay, toPeriod } from '../timeline/dayz'
import type { TimelineProps } from '../timeline/useTimeline'
import { type Baby, BabyAvatar } from './Baby'

interface Props extends Pick<TimelineProps, 'matchTrackInfo' | 'nowDt' | 'trackTypeKeyz'> {
  baby: Baby
  compareBaby: Baby
  day: TrackDay
  compareDay: TrackDay
}

/** What both babies did on the selected day of life, one section for each type that either has. */
export function CompareDaySummary({ baby, compareBaby, compareDay, day, matchTrackInfo, nowDt, trackTypeKeyz }: Props) {
  const ui = useUi()
  const [own, other] = [day, compareDay].map((each) => {
    const { trackz, ...period } = toPeriod(each, matchTrackInfo)
    return (
      trackz &&
      new Map(toDaySections({ ...period, nowDt, trackTypeKeyz, trackz }, ui).map((sums) => [sums.type.key, sums]))
    )
  })
  // a count of 0 must not stand for a day that is still being read
  const keyz = own && other && sortTrackTypeKeyz(trackTypeKeyz).filter((key) => own.has(key) || other.has(key))
  return (
    <ScrollView style={{ backgroundColor: ui.color.warmNeutral }} focusable testID="dayPanel">
      {!keyz && <Activity accessibilityLabel="Loading" />}
      {keyz?.length === 0 && <EmptyText>No activity</EmptyText>}
      {keyz?.map((key) => {
        const type = TrackType.byKey[key]
        return (
          <Fragment key={key}>
            <SummaryFrame type={type}>
              <Title style={{ marginTop: 12 }}>{type.label}</Title>
              <BabySums baby={baby} type={type} {...own?.get(key)} />
              <Sep />
              <BabySums baby={compareBaby} type={type} {...other?.get(key)} />
            </SummaryFrame>
            <Sep />
          </Fragment>
        )
      })}
    </ScrollView>
  )
}

interface SumsProps {
  baby: Baby
  type: TrackTypeItem
  count?: number
  itemz?: SummaryItemz
}

function BabySums({ baby, count = 0, itemz = [], type }: SumsProps) {
  return (
    <View style={{ paddingVertical: 12 }}>
      <Row>
        <BabyAvatar baby={baby} />
        <Body numberOfLines={1} style={{ flexShrink: 1, marginLeft: 8 }} weight="medium">
          {baby.name}
        </Body>
        <SummaryCount count={count} type={type} />
      </Row>
      <View style={{ marginLeft: 36 }}>
        <SummaryItems hideEmpty itemz={itemz} />
      </View>
    </View>
  )
}
