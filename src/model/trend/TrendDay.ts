import type { Track } from '~/commons/types'

/** A record with the days that it covers. */
export interface TrendTrackInfo {
  readonly track: Track
  readonly beginDi: number
  readonly endDi: number
}

export interface TrendDay {
  key: string
  dayIndex: number
  beginDt: Date
  /** Begin of the next day. */
  endDt: Date
  /** Nothing was recorded yet, which is not the same as a day without feeds. */
  isBeforeFirstTrack: boolean
  /** Whatever touches the day, oldest first. */
  trackInfoz: TrendTrackInfo[]
}
