/** Everything that reads records, by one name each. Nothing below may import this file. */
import { TrackModel } from '../trackModel'

export default TrackModel
export { TrackTrendModel } from '~/model/trend/bucket'
export { NextPrevTrackModel, OverlapTrackModel } from '../trackModel'
export {
  TrackHistoryChunkModel,
  TrackHistoryLimitModel,
  TrackHistoryNotezModel,
  TrackHistoryPhotozModel,
  TrackzByChildAndTypeModel,
  TrackzChunkModel,
} from './history'
export {
  type ChildLastTrackz,
  ChildLastTrackzModel,
  type ChildzLastTrackz,
  ChildzLastTrackzModel,
  ChildzTrackSummaryDayzModel,
} from './lastTrack'
export * from './pregnancyWeek'
export {
  type RecentFeedBottleVolumez,
  RecentFeedBottleVolumezModel,
  RecentFormulaNamezModel,
  RecentTrackSetValuezModel,
  type RecentValue,
} from './recent'
export { type GroupSummary, TrackSummaryDayModel, TrackSummaryModel, type TrackSummaryValue } from './summary'
export { trackSummaryMinDt } from './summaryMinDt'
export { ChildTrackInfoModel, type TrackInfo, TrackInfoModel, TrackzForExportModel } from './trackInfo'
export { TrackModel }
