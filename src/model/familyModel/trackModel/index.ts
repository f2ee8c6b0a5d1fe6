/** One record, its neighbours, and the way in which records are written. */

export { NextPrevTrackModel } from './NextPrevTrackModel'
export { OverlapTrackModel } from './OverlapTrackModel'
export { onTrackSaved } from './saved'
export { resendUnsent } from './sendTrack'
export { getServerTime } from './serverTime'
export { getSimilarTrackType, type TimerKeeper, TrackModel } from './TrackModel'
