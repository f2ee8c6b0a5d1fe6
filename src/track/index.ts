/** What screens ask about the kinds of records. */
import { TrackType } from './TrackType'

export default TrackType

export { getImageProps } from './getImageProps'
export { beginEnd, timePartial } from './timePartial'
export type { TrackTypeItem } from './trackTypeBase'
export { TrackType }
