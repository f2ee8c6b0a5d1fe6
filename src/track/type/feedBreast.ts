import { layers } from '~/static'
import { Breastfeed, breastItemz } from '../shared/breastfeed'
import type { TrackTypeBase } from '../trackTypeBase'
import type { SummaryItem, SummaryTrend, TrackTypeSummary } from '../types'

export function toFeedBreastTrackTypeItem({ FeedType, PerChild, TrackTypeItem, WatchSupport }: TrackTypeBase) {
  return class FeedBreastTrackTypeItem extends Breastfeed(WatchSupport(FeedType(PerChild(TrackTypeItem)))) {
    override label = 'Breastfeed'
    override labelConfig = 'Breastfeeding'
    override labelOnboard = 'Feedings'
    override readonly colorKey = 'sunnyYellow'
    override readonly colorIconBg = 'sunnyYellowIcon'
    override readonly secondColorKey = 'breast'
    override readonly nav = '/activity/feed/breast'
    override icons = layers('section/sectionicon_feedbreast')

    constructor() {
      super('FEED.BREAST', { feedTypeKey: 'BREAST' })
    }

    override extractSummaryItemz(summary: TrackTypeSummary | undefined): SummaryItem[] {
      return breastItemz(summary, { zero: false })
    }

    override extractSummaryTrend(summary: TrackTypeSummary | undefined): SummaryTrend {
      const { feedBreastDuration, feedBreastLeftDuration, feedBreastRightDuration } = summary ?? {}
      return { feedBreastDuration, feedBreastLeftDuration, feedBreastRightDuration }
    }
  }
}
