/** Everything that screens ask about records: track types, units, amounts and field codecs. */
import { TrackType } from './TrackType'

export default TrackType
export { util } from '~/commons/codec'
export { fromUserConfigTrack, toUserConfigTrack } from '~/commons/keyz'
export { dose, glucose, length, mass, pressure, temperature, UnitType, volume, volumeDrink } from '~/commons/unit'
export { Decimal } from '~/util/decimal'
export { getImageProps } from './getImageProps'
export { beginEnd, timePartial } from './timePartial'
export type { TrackTypeItem } from './trackTypeBase'
export { TrackType }
