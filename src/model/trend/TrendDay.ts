import type { Track, TrackGroupKey } from '~/commons/types'

/** A record with the days that it covers. */
export interface TrendTrackInfo {
  readonly track: Track
  readonly beginDi: number
  readonly endDi: number
}

export type FirstDtz = { readonly [K in TrackGroupKey]?: Date }

export interface TrendDay {
  key: string
  dayIndex: number
  beginDt: Date
  /** Begin of the next day. */
  endDt: Date
  /** When the first record of each group began, on whichever day: before that nothing was recorded, which is no day without feeds. */
  firstDtz: FirstDtz
  /** Whatever touches the day, oldest first. */
  trackInfoz: TrendTrackInfo[]
}
