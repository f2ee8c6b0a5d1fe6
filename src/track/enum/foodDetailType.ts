import {
  FoodDetailType as StoredFoodDetailType,
  ParentFoodDetailType as StoredParentFoodDetailType,
} from '~/commons/type/food'
import type { FoodDetail } from '~/commons/types'
import { EnumItem, type EnumOf } from '~/util/enum'
import { isAbsent } from '~/util/maybe'
import { Amount, FoodCategory, Preparation, Reaction } from './foodDetail'
import { assertSameKeyz, type IconItem, toEnum } from './iconEnum'

type DetailProp = (typeof StoredFoodDetailType)['all'][number]['prop']
type Value = FoodDetail[DetailProp]

/** One kind of detail of a food, e.g. how it was prepared, and what pressing a choice does to it. */
export class FoodDetailTypeItem extends EnumItem {
  /** The choices. */
  declare readonly enum: EnumOf<IconItem>
  /** The field of `FoodDetail`. */
  declare readonly prop: DetailProp
  /** Several choices may hold at once. */
  declare readonly isMulti: boolean
  /** Shown by the food's icon and colour instead of in its line of text. */
  declare readonly excludeFromEntryDetail?: true

  isChecked(value: Value, key: string): boolean {
    return this.toKeyz(value).includes(key)
  }

  /** The new value; the given one is never changed. */
  toggleKey(value: Value, key: string): Value {
    const isChecked = this.isChecked(value, key)
    if (!this.isMulti) return isChecked ? undefined : key
    const others = this.toKeyz(value).filter((other) => other !== key)
    return new Set(isChecked ? others : [...others, key])
  }

  toKeyz(value: Value): string[] {
    return isAbsent(value) ? [] : typeof value === 'string' ? [value] : [...value]
  }
}

const shown: { [key: string]: { enum: EnumOf<IconItem>; excludeFromEntryDetail?: true } } = {
  FOOD_CATEGORY: { enum: FoodCategory, excludeFromEntryDetail: true },
  AMOUNT: { enum: Amount },
  REACTION: { enum: Reaction },
  PREPARATION: { enum: Preparation },
}

function toFoodDetailType(stored: typeof StoredFoodDetailType): EnumOf<FoodDetailTypeItem> {
  const table = Object.fromEntries(
    stored.all.map((type) => {
      const { enum: choices, ...rest } = shown[type.key] ?? { enum: type.enum as EnumOf<IconItem> }
      assertSameKeyz(choices, type.enum, type.key)
      return [type.key, { ...rest, enum: choices, prop: type.prop, isMulti: type.dbUtilKey === 'keySet' }]
    }),
  )
  return toEnum(table, FoodDetailTypeItem)
}

export const FoodDetailType = toFoodDetailType(StoredFoodDetailType)
/** Of their own meals, parents note only the category of a food. */
export const ParentFoodDetailType = toFoodDetailType(StoredParentFoodDetailType)
