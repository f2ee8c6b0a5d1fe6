/** Details that a food of a meal can have, each chosen from a fixed list. */
import { Enum, EnumItem, type EnumOf } from '~/util/enum'
import type { Dict } from '~/util/value'
import { keyEnum, util, type ValueCodec } from '../codec'
import type { FoodDetail } from '../types'

type DetailProp = 'foodCategoryKey' | 'amountKey' | 'reactionKey' | 'preparationKeyz'

interface DetailProps {
  /** Field of a stored food entry. */
  dbProp: string
  /** One key, or a set of keys. */
  dbUtilKey: 'keyOf' | 'keySet'
  enum: EnumOf<EnumItem>
  /** Field of a `FoodDetail`. */
  prop: DetailProp
}

export class FoodDetailTypeItem extends EnumItem {
  declare readonly dbProp: string
  declare readonly dbUtilKey: DetailProps['dbUtilKey']
  declare readonly enum: EnumOf<EnumItem>
  declare readonly prop: DetailProp

  fromDbObj(value: unknown): string | ReadonlySet<string> | undefined {
    return util[this.dbUtilKey](this.enum).fromDbObj(value)
  }
  toDbObj(value: string | ReadonlySet<string> | undefined): string | null {
    if (this.dbUtilKey === 'keyOf') return util.keyOf(this.enum).toDbObj(typeof value === 'string' ? value : undefined)
    return util.keySet(this.enum).toDbObj(value instanceof Set ? value : undefined)
  }
}

const FOOD_CATEGORY: DetailProps = {
  dbProp: 'foodCategory',
  dbUtilKey: 'keyOf',
  enum: keyEnum(['DAIRY', 'FRUIT', 'GRAIN', 'PROTEIN', 'VEGETABLE']),
  prop: 'foodCategoryKey',
}
const AMOUNT: DetailProps = {
  dbProp: 'amount',
  dbUtilKey: 'keyOf',
  enum: keyEnum(['ALL', 'SOME', 'LITTLE', 'NONE']),
  prop: 'amountKey',
}
const REACTION: DetailProps = {
  dbProp: 'reaction',
  dbUtilKey: 'keyOf',
  enum: keyEnum(['LOVE', 'LIKE', 'DISLIKE']),
  prop: 'reactionKey',
}
const PREPARATION: DetailProps = {
  dbProp: 'preparation',
  dbUtilKey: 'keySet',
  enum: keyEnum(['RAW', 'PUREE', 'STEAM', 'BOIL']),
  prop: 'preparationKeyz',
}

const detailEnum = (keys: { [key: string]: DetailProps }[]): EnumOf<FoodDetailTypeItem> =>
  Enum.fromEnumItemClass(Enum.createEnumItemClass(keys, FoodDetailTypeItem))

export const MealType = keyEnum(['BREAKFAST', 'LUNCH', 'DINNER', 'SNACK'])
export const FoodDetailType = detailEnum([{ FOOD_CATEGORY }, { AMOUNT }, { REACTION }, { PREPARATION }])

/**
 * Parents note only what kind of food they ate.
 * @alias
 */
export const ParentMealType = MealType
export const ParentFoodDetailType = detailEnum([{ FOOD_CATEGORY }])

/** The note and the chosen details of one food. */
export function foodCodec({ all }: EnumOf<FoodDetailTypeItem>): ValueCodec<FoodDetail> {
  return {
    fromDbObj: (entry) => ({
      note: util.string.fromDbObj(entry.note),
      ...Object.fromEntries(all.map((type) => [type.prop, type.fromDbObj(entry[type.dbProp])])),
    }),
    toDbObj: (food): Dict<unknown> => ({
      note: util.string.toDbObj(food.note),
      ...Object.fromEntries(all.map((type) => [type.dbProp, type.toDbObj(food[type.prop])])),
    }),
  }
}
