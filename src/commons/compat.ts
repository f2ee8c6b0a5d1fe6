/** Fields of older apps: old records hold them, and new records carry them along for caregivers who haven't updated. */
import type { Decimal } from '~/util/decimal'
import { isAbsent } from '~/util/maybe'
import { type Dict, dict, isString, mapValues } from '~/util/value'
import { isFiniteNumber, util } from './codec'
import type { FoodDetail, Track } from './types'
import { volume } from './unit'

/**
 * An older app changes only the first of the twin fields `<x>Volume` and `<x>VolumeBase`: when they differ, it holds
 * the newest value, in tenths of a fluid ounce.
 */
const changedByOldApp = (vol: unknown, volBase: unknown) =>
  isFiniteNumber(vol) && isFiniteNumber(volBase) && vol !== volBase

function fromDbObjVolume(vol: unknown, volBase: unknown, num: unknown, exp: unknown): Decimal | undefined {
  return changedByOldApp(vol, volBase) || isAbsent(num)
    ? util.decimalV1.fromDbObj(vol, 1)
    : util.decimalV1.fromDbObj(num, exp)
}

function fromDbObjVolumeUnit(vol: unknown, volBase: unknown, unit: unknown): string {
  return changedByOldApp(vol, volBase) ? 'FLOZ' : (util.string.fromDbObj(unit) ?? 'FLOZ')
}

/** In tenths of a fluid ounce. An amount without a known unit can't be told to an older app. */
function toDbObjVolume(value: Decimal | undefined, unitKey: string | undefined): number | null {
  const unit = volume.byKey[unitKey ?? '']
  return value && unit ? unit.toBaseUnit(value).times(10).round().toNumber() : null
}

const foodz = {
  fromDbObj(dbObj: Dict<unknown>): Pick<Track, 'foodz'> | undefined {
    const foodz = util.mapV1.fromDbObj(dbObj.foodz)
    return (
      foodz && {
        foodz: mapValues(foodz, (value): FoodDetail | true => value === true || { note: util.string.fromDbObj(value) }),
      }
    )
  },
  // a food that was taken off must not come back through its old form
  toDbObj: ({ foodz }: Pick<Track, 'foodz'>) => ({
    foodz: util.mapV1.toDbObj(
      foodz && dict(Object.entries(foodz).flatMap(([name, food]) => (food ? [[name, true] as const] : []))),
    ),
  }),
}

const vaccineByCode = new Map([
  ['dtap', 'DTaP'],
  ['hepa', 'HepA'],
  ['hepb', 'HepB'],
  ['hib', 'Hib'],
  ['iiv', 'IIV'],
  ['ipv', 'IPV'],
  ['mmr', 'MMR'],
  ['pcv13', 'PCV13'],
  ['rv', 'RV'],
  ['var', 'VAR'],
])

const vaccinez = {
  fromDbObj(dbObj: Dict<unknown>): Pick<Track, 'vaccinez'> | undefined {
    const codes = isString(dbObj.vaccinez) ? dbObj.vaccinez.split(/\s+/) : []
    const names = codes.flatMap((code) => vaccineByCode.get(code) ?? [])
    return names.length > 0 ? { vaccinez: dict(names.map((name) => [name, {}] as const)) } : undefined
  },
  /** Left out altogether when no given vaccine has a code. */
  toDbObj(track: Pick<Track, 'vaccinez'>): { vaccinez?: string } {
    const codes = [...vaccineByCode].filter(([, name]) => track.vaccinez?.[name]).map(([code]) => code)
    return codes.length > 0 ? { vaccinez: codes.join(' ') } : {}
  },
}

export const compat = { fromDbObjVolume, fromDbObjVolumeUnit, toDbObjVolume, foodz, vaccinez }
