import type { Track, TrackTypeKey } from '~/commons/types'
import { toDayIndex } from '~/util/date'
import { EnumItem, type EnumOf } from '~/util/enum'
import { type Dict, dict } from '~/util/value'
import { Food } from '../enum/food'
import { FoodCategory } from '../enum/foodDetail'
import { toEnum } from '../enum/iconEnum'
import { ParentFood, ParentFoodCategory } from '../enum/parentFood'
import { Vaccine } from '../enum/vaccine'
import {
  allMedicineNamez,
  allParentMedicineNamez,
  allParentSymptomz,
  allPregnancyMedicineNamez,
  allPregnancySymptomz,
  allRoutineNamez,
} from './valuez'

export * from './valuez'
export { Vaccine }

/** What is kept beside a value of one record, e.g. the category of a food. */
export type ValueExtra = Dict<unknown>
/** Values typed by people: they reach SQL as parameters, never as text. */
export type ValueExtraz = readonly string[] | Dict<ValueExtra | undefined>

/** One row of a pick list. */
export interface ValueRow {
  /** The value. */
  key: string
  /** How often and when the family used it lately. */
  count?: number
  lastDt?: Date
  foodCategoryKey?: string
  /** A second text beside the value. */
  info?: string
  /** Searching finds the second text too. */
  isMatchInfo?: boolean
  isRecent?: boolean
  /** Rows sort by this, then by value. */
  ord?: readonly (number | boolean)[]
}

interface Attributes {
  trackTypeKey: TrackTypeKey
  /** Built-in values, offered before the family has used any. */
  valuez?: readonly string[]
  /** How far back used values reach in ms; -1: for ever. */
  recentDuration?: number
  getValueExtraz(track: Track): ValueExtraz
  getDetail?(row: ValueRow, nowDt: Date): ValueRow
}

/** A set of values that the records of one type carry, such as the foods of a meal. */
export class TrackSetTypeItem extends EnumItem {
  declare readonly trackTypeKey: TrackTypeKey
  declare readonly recentDuration?: number
  declare readonly getValueExtraz: Attributes['getValueExtraz']
  declare readonly getDetail?: Attributes['getDetail']
  declare private readonly valuez?: readonly string[]

  /** A copy, which the caller may sort. */
  get allValuez(): string[] | undefined {
    return this.valuez && [...this.valuez]
  }
}

const foodz = ({ foodz = {} }: Track): ValueExtraz =>
  dict(
    Object.entries(foodz).map(([name, food]) => {
      const foodCategoryKey = typeof food === 'object' ? food.foodCategoryKey : undefined
      return [name, foodCategoryKey ? { foodCategoryKey } : undefined] as const
    }),
  )
const namez = (field: 'medicinez' | 'symptomz' | 'vaccinez') => (track: Track) => Object.keys(track[field] ?? {})
const routinez = ({ routineName }: Track) => (routineName ? [routineName] : [])

const RECENT_DAYS = 4

/** A food of the last days comes after the others, the most used one first. */
const foodRow =
  (foods: EnumOf<{ foodCategoryKey: string }>, categories: EnumOf<{ label: string }>) =>
  ({ count, key, lastDt, ...row }: ValueRow, nowDt: Date): ValueRow => {
    const foodCategoryKey = row.foodCategoryKey ?? foods.byKey[key]?.foodCategoryKey
    const isRecent = lastDt && toDayIndex(nowDt) - toDayIndex(lastDt) < RECENT_DAYS
    return {
      count,
      foodCategoryKey,
      info: categories.byKey[foodCategoryKey ?? '']?.label,
      isRecent,
      key,
      lastDt,
      ord: isRecent ? [true, -(count ?? 0)] : [false, 0],
    }
  }

const vaccineRow = (row: ValueRow): ValueRow => ({ ...row, info: Vaccine.byKey[row.key]?.desc, isMatchInfo: true })

const table: { [key: string]: Attributes } = {
  'FEED.SOLID:foodz': {
    trackTypeKey: 'FEED.SOLID',
    valuez: Food.allKeyz,
    getValueExtraz: foodz,
    getDetail: foodRow(Food, FoodCategory),
  },
  'MEDICAL.MEDICINE:medicinez': {
    trackTypeKey: 'MEDICAL.MEDICINE',
    valuez: allMedicineNamez,
    getValueExtraz: namez('medicinez'),
  },
  'MEDICAL.VACCINE:vaccinez': {
    trackTypeKey: 'MEDICAL.VACCINE',
    valuez: Vaccine.allKeyz,
    getValueExtraz: namez('vaccinez'),
    getDetail: vaccineRow,
    recentDuration: -1,
  },
  'PARENT_FEED:foodz': {
    trackTypeKey: 'PARENT_FEED',
    valuez: ParentFood.allKeyz,
    getValueExtraz: foodz,
    getDetail: foodRow(ParentFood, ParentFoodCategory),
  },
  'PARENT_MEDICAL:medicinez': {
    trackTypeKey: 'PARENT_MEDICAL',
    valuez: allParentMedicineNamez,
    getValueExtraz: namez('medicinez'),
  },
  'PARENT_MEDICAL:symptomz': {
    trackTypeKey: 'PARENT_MEDICAL',
    valuez: allParentSymptomz,
    getValueExtraz: namez('symptomz'),
  },
  'PREGNANCY_MEDICINES:medicinez': {
    trackTypeKey: 'PREGNANCY_MEDICINES',
    valuez: allPregnancyMedicineNamez,
    getValueExtraz: namez('medicinez'),
  },
  'PREGNANCY_SYMPTOMS:symptomz': {
    trackTypeKey: 'PREGNANCY_SYMPTOMS',
    valuez: allPregnancySymptomz,
    getValueExtraz: namez('symptomz'),
  },
  'PARENT_ROUTINE:routinez': { trackTypeKey: 'PARENT_ROUTINE', getValueExtraz: routinez },
  'ROUTINE:routinez': { trackTypeKey: 'ROUTINE', valuez: allRoutineNamez, getValueExtraz: routinez },
}

export const TrackSetType: EnumOf<TrackSetTypeItem> = toEnum(table, TrackSetTypeItem)
