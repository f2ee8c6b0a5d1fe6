import { type Dict, dict } from '~/util/value'
import { isEntry, list, util, type ValueCodec } from '../codec'
import { compat } from '../compat'
import type { Fields } from '../fields'
import type { FoodDetail, Track } from '../types'
import { feedType } from './feed'
import { FoodDetailType, foodCodec, MealType } from './food'

export { FoodDetailType, MealType }

const details = foodCodec(FoodDetailType)

const food: ValueCodec<FoodDetail | true> = {
  fromDbObj: (entry) => ({ allergy: util.boolean_nullIsFalse.fromDbObj(entry.allergy), ...details.fromDbObj(entry) }),
  toDbObj: (value) =>
    value === true
      ? undefined
      : { allergy: util.boolean_nullIsFalse.toDbObj(value.allergy), ...details.toDbObj(value) },
}
const foodz = util.map(food)
const mealType = util.keyOf(MealType)

/** The foods of a meal have been stored in three forms over the years; all are read, the newest and the oldest are written. */
const meal: Fields = {
  fromDbObj: (dbObj) => ({
    foodz:
      foodz.fromDbObj(dbObj.foodDetail2z) ?? fromFoodDetailz(dbObj.foodDetailz) ?? compat.foodz.fromDbObj(dbObj)?.foodz,
    mealTypeKey: mealType.fromDbObj(dbObj.mealType),
  }),
  toDbObj: (track) => ({
    ...compat.foodz.toDbObj(track),
    foodDetail2z: foodz.toDbObj(track.foodz),
    mealType: mealType.toDbObj(track.mealTypeKey),
  }),
}

export const toFeedSolidTrackTypeItem = feedType('SOLID', meal)

// ---- the middle form: lists of words, as the screen showed them

const AMOUNT = new Map([
  ['All', 'ALL'],
  ['Some', 'SOME'],
  ['None', 'NONE'],
])
const FOOD_CATEGORY = new Map([
  ['Dairy', 'DAIRY'],
  ['Fruit', 'FRUIT'],
  ['Grain', 'GRAIN'],
  ['Protein', 'PROTEIN'],
  ['Vegetable', 'VEGETABLE'],
])
const REACTION = new Map([
  ['Loved', 'LOVE'],
  ['Liked', 'LIKE'],
  ['Meh', 'DISLIKE'],
])
const PREPARATION = new Map([
  ['Raw', 'RAW'],
  ['Puree', 'PUREE'],
  ['Steamed', 'STEAM'],
  ['Boiled', 'BOIL'],
])

function fromFoodDetailz(stored: unknown): Track['foodz'] {
  const entries = list(stored).filter(isEntry)
  return entries.length > 0 ? dict(entries.map((entry) => [entry.key, fromWords(entry)] as const)) : undefined
}

function fromWords(entry: Dict<unknown>): FoodDetail {
  const [amount, category, reaction, preparation] = [
    entry.amount,
    entry.foodCategory,
    entry.reaction,
    entry.preparation,
  ].map((value) => util.stringSet.fromDbObj(value))
  if (!amount && !category && !reaction && !preparation) return {}
  return {
    allergy: reaction?.has('Allergic') ? true : undefined,
    amountKey: known(amount, AMOUNT)[0],
    foodCategoryKey: known(category, FOOD_CATEGORY)[0],
    // words without a key of their own are kept in the note, "Allergic" among them
    note:
      [...unknown(amount, AMOUNT), ...unknown(preparation, PREPARATION), ...unknown(reaction, REACTION)].join(', ') ||
      undefined,
    preparationKeyz: preparation && new Set(known(preparation, PREPARATION)),
    reactionKey: known(reaction, REACTION)[0],
  }
}

type Words = ReadonlySet<string> | undefined
const known = (words: Words, keys: ReadonlyMap<string, string>) =>
  [...(words ?? [])].flatMap((word) => keys.get(word) ?? [])
const unknown = (words: Words, keys: ReadonlyMap<string, string>) =>
  [...(words ?? [])].filter((word) => !keys.has(word))
