import { isSet, keyEnum, util } from '../codec'
import { type Fields, recordType } from '../fields'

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

export const toDiaperTrackTypeItem = recordType('DIAPER', diaperFields)

/** Only the flags that are there: one that was never asked isn't a no. */
function flags(source: { [field: string]: unknown } | object): { [flag: string]: boolean } {
  const values = new Map(Object.entries(source))
  const given = ['diaperTypeDry', 'diaperTypePee', 'diaperTypePoop', 'diaperTypeRash'].filter((flag) => (values.get(flag) ?? null) !== null)
  return Object.fromEntries(given.map((flag) => [flag, isSet(values.get(flag))]))
}
