/** The models that screens read records through. Nothing below may import this file. */
export {
  TrackHistoryChunkModel,
  TrackHistoryLimitModel,
  TrackHistoryNotezModel,
  TrackHistoryPhotozModel,
  TrackzByChildAndTypeModel,
  TrackzChunkModel,
} from './history'
export { ChildLastTrackzModel } from './lastTrack'
export * from './pregnancyWeek'
export {
  LastFormulaNameModel,
  RecentFeedBottleVolumezModel,
  RecentFormulaNamezModel,
  RecentTrackSetValuezModel,
} from './recent'
export { TrackSummaryDayModel, TrackSummaryModel } from './summary'
export { trackSummaryMinDt } from './summaryMinDt'
export { ChildTrackInfoModel, TrackInfoModel } from './trackInfo'
