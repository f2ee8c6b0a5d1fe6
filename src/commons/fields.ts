/** Building blocks of the record types: each reads and writes some fields of a record. */
import type { Decimal } from '~/util/decimal'
import { type Codec, isSet, util } from './codec'
import { compat } from './compat'
import type { LoosePart, TrackTypeBase } from './trackTypeBase'
import type { Track, TrackDbObj, TrackForm, TrackTypeKey } from './types'

export interface Fields {
  fromDbObj(dbObj: TrackDbObj): Partial<Track>
  toDbObj(track: Partial<Track>): TrackDbObj
}

export type FieldGroups = readonly (readonly (keyof Track)[])[]

/** The builder of a type that adds nothing but fields to what every record of a profile has. */
export const recordType =
  (key: TrackTypeKey, fields: Fields, loosePartz: readonly LoosePart[] = []) =>
  ({ PerChild, TrackTypeItem }: Pick<TrackTypeBase, 'PerChild' | 'TrackTypeItem'>) =>
    class extends PerChild(TrackTypeItem) {
      override readonly loosePartz = loosePartz
      constructor() {
        super(key)
      }
      override fromDbObj(dbObj: TrackDbObj, trackKey: string): Track {
        return { ...super.fromDbObj(dbObj, trackKey), ...fields.fromDbObj(dbObj) }
      }
      override toDbObj(track: TrackForm): TrackDbObj {
        return { ...super.toDbObj(track), ...fields.toDbObj(track) }
      }
    }

/** Several blocks as one, written in their order. */
export const all = (...parts: readonly Fields[]): Fields => ({
  fromDbObj(dbObj) {
    const result = {}
    for (const part of parts) Object.assign(result, part.fromDbObj(dbObj))
    return result
  },
  toDbObj(track) {
    const result = {}
    for (const part of parts) Object.assign(result, part.toDbObj(track))
    return result
  },
})

export const field = <F extends keyof Track>(
  name: F,
  codec: Codec<NonNullable<Partial<Track>[F]>>,
  dbName: string = name,
): Fields => ({
  fromDbObj: (dbObj) => ({ [name]: codec.fromDbObj(dbObj[dbName]) }),
  toDbObj: (track) => ({ [dbName]: codec.toDbObj(track[name] as NonNullable<Partial<Track>[F]> | undefined) }),
})

/** Text kept exactly as it was given, the empty text too. */
export const text = (name: 'breastBeginSide' | 'breastEndSide' | 'comboType' | 'routineName'): Fields =>
  field(name, { fromDbObj: util.string.fromDbObj, toDbObj: (value) => value ?? null })

/** Details that only hold for one state of a switch: those of one person would vanish behind the switch of another. */
export const switched = (name: keyof Track, detailz: readonly (keyof Track)[]): LoosePart => ({
  names: [name, ...detailz],
  isTorn: (mixed, before) => isSet(mixed[name]) !== isSet(before[name]),
})

// ---- amounts, each with the key of its unit beside it

export type UnitName = Extract<keyof Track, `${string}UnitKey`>
/** A field of records that has a unit, e.g. "weight". */
export type AmountName = UnitName extends `${infer Name}UnitKey` ? Name : never
export type Amount = readonly [value: Decimal | undefined, unitKey: string | undefined]

export const unitNameOf = <N extends AmountName>(name: N) => `${name}UnitKey` as const
export const amountOf = (track: Partial<Track>, name: AmountName): Amount => [track[name], track[unitNameOf(name)]]
export const toAmount = (name: AmountName, [value, unitKey]: Amount): Partial<Track> => ({
  [name]: value,
  [unitNameOf(name)]: unitKey,
})

const storedUnit = (name: AmountName, dbObj: TrackDbObj) => util.string.fromDbObj(dbObj[`${name}Unit`])
/** A unit is only stored beside an amount. */
const toStoredUnit = (name: AmountName, [value, unitKey]: Amount) => ({ [`${name}Unit`]: (value && unitKey) ?? null })

/** An amount stored as decimal text. */
export const decimalAmount = (name: AmountName): Fields => ({
  fromDbObj: (dbObj) => toAmount(name, [util.decimal.fromDbObj(dbObj[name]), storedUnit(name, dbObj)]),
  toDbObj: (track) => ({ [name]: util.decimal.toDbObj(track[name]), ...toStoredUnit(name, amountOf(track, name)) }),
})

/** An amount stored as two integers. */
export const numExpAmount = (name: AmountName, defaultExp = 1): Fields => ({
  fromDbObj: (dbObj) =>
    toAmount(name, [
      util.decimalV1.fromDbObj(dbObj[`${name}Num`], dbObj[`${name}Exp`], defaultExp),
      storedUnit(name, dbObj),
    ]),
  toDbObj: (track) => toNumExpAmount(name, amountOf(track, name)),
})

export const toNumExpAmount = (name: AmountName, amount: Amount): TrackDbObj => ({
  ...util.decimalV1.toDbObj(amount[0], `${name}Num`, `${name}Exp`),
  ...toStoredUnit(name, amount),
})

/** A volume that older apps store in tenths of a fluid ounce, and newer ones as two integers with a unit. */
export const compatVolume = {
  fromDbObj(name: AmountName, dbObj: TrackDbObj): [Decimal | undefined, string] {
    const [vol, volBase] = [dbObj[name], dbObj[`${name}Base`]]
    return [
      compat.fromDbObjVolume(vol, volBase, dbObj[`${name}Num`], dbObj[`${name}Exp`]),
      compat.fromDbObjVolumeUnit(vol, volBase, dbObj[`${name}Unit`]),
    ]
  },
  toDbObj(name: AmountName, amount: Amount): TrackDbObj {
    const vol = compat.toDbObjVolume(...amount)
    return { [name]: vol, [`${name}Base`]: vol, ...toNumExpAmount(name, amount) }
  },
}
