/** One record, its neighbours, and the way in which records are written. */
export { TIMER_MAX_MILLIS } from '../timer'
export { type NextPrevTrack, NextPrevTrackModel } from './NextPrevTrackModel'
export { OverlapTrackModel } from './OverlapTrackModel'
export { instreamPath, pushTrackInstream } from './pushTrackInstream'
export { onTrackSaved, type SavedTrack } from './saved'
export { resendUnsent } from './sendTrack'
export { getServerTime } from './serverTime'
export { type DeleteOptions, getSimilarTrackType, type TimerKeeper, TrackModel, type UpdateOptions } from './TrackModel'
