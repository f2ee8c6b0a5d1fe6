/** What screens ask about the kinds of records. */
export { TrackType } from './TrackType'
export { beginEnd } from './timePartial'
export type { TrackTypeItem } from './trackTypeBase'
