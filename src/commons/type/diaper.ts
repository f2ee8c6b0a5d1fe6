import { isPresent } from '~/util/maybe'
import { isSet, keyEnum, util } from '../codec'
import { type Fields, recordType, switched } from '../fields'
import type { Track, TrackDbObj } from '../types'

export const DiaperColor = keyEnum(['BLACK', 'BROWN', 'GRAY', 'GREEN', 'RED', 'YELLOW'])
export const DiaperTexture = keyEnum(['MUCOUS', 'MUSH', 'PEBBLE', 'RUN', 'SOLID'])

const color = util.keySet(DiaperColor)
const texture = util.keySet(DiaperTexture)

/** Details are kept only for a dirty diaper. */
const diaperFields: Fields = {
  fromDbObj(dbObj) {
    const poop = isSet(dbObj.diaperTypePoop)
    return {
      ...flags(dbObj),
      poopBlowout: poop && isSet(dbObj.diaperPoopBlowout) ? true : undefined,
      poopColorKeyz: poop ? color.fromDbObj(dbObj.diaperPoopColor) : undefined,
      poopTextureKeyz: poop ? texture.fromDbObj(dbObj.diaperPoopTexture) : undefined,
    }
  },
  toDbObj(track) {
    const poop = isSet(track.diaperTypePoop)
    return {
      ...flags(track),
      diaperPoopBlowout: poop && track.poopBlowout ? true : null,
      diaperPoopColor: poop ? color.toDbObj(track.poopColorKeyz) : null,
      diaperPoopTexture: poop ? texture.toDbObj(track.poopTextureKeyz) : null,
    }
  },
}

export const toDiaperTrackTypeItem = recordType('DIAPER', diaperFields, [
  switched('diaperTypePoop', ['poopBlowout', 'poopColorKeyz', 'poopTextureKeyz']),
])

const flagz = ['diaperTypeDry', 'diaperTypePee', 'diaperTypePoop', 'diaperTypeRash'] as const

/** Only the flags that are there: one that was never asked isn't a no. */
function flags(source: TrackDbObj | Partial<Track>): { [flag: string]: boolean } {
  const given: { [flag: string]: boolean } = {}
  for (const flag of flagz) if (isPresent(source[flag])) given[flag] = isSet(source[flag])
  return given
}
